import type { LlmConnectionWithStatus } from '#contract';
import {
  useOptionalAppShellContext,
  type AppShellContextType,
} from '../../shell-context/AppShellContext.tsx';
import type { FreeFormInputProps } from '../free-form/free-form-props.ts';
import { getModelChoice, type ModelChoice } from './model-choice.ts';

type ModelSetting = Pick<FreeFormInputProps, 'currentModel' | 'currentConnection' | 'connectionUnavailable'>;

/**
 * The models that a session can choose from, and the one that its next message goes to. Where `missingModelName` is set, the
 * composer chooses `model` before it sends.
 */
export function useModelChoice(setting: ModelSetting) {
  return findChoice(setting, useOptionalAppShellContext());
}

/** For a message that is about to go: its connection would refuse a model that it does not offer any more. */
export function replaceMissingModel(
  setting: ModelSetting & Pick<FreeFormInputProps, 'onModelChange'>,
  context: AppShellContextType | null,
): void {
  const { missingModelName, model, connection } = findChoice(setting, context);
  if (missingModelName) setting.onModelChange(model, connection?.slug);
}

function findChoice(
  { currentModel, currentConnection, connectionUnavailable }: ModelSetting,
  context: AppShellContextType | null,
): ModelChoice & { connections: LlmConnectionWithStatus[] } {
  const connections = context?.llmConnections ?? [];
  const choice = getModelChoice({
    currentModel,
    currentConnection,
    connectionUnavailable,
    connections,
    workspaceConnection: context?.workspaceDefaultLlmConnection,
    workspaceModel: context?.workspaceDefaultModel,
  });
  return { connections, ...choice };
}
