import { useMemo } from 'react';
import type { LlmConnectionWithStatus } from '#contract';
import {
  useOptionalAppShellContext,
  type AppShellContextType,
} from '../../shell-context/AppShellContext.tsx';
import type { FreeFormInputProps } from '../free-form/free-form-props.ts';
import { getModelChoice, type ModelChoice } from './model-choice.ts';

type ModelSetting = Pick<FreeFormInputProps, 'currentModel' | 'currentConnection' | 'connectionUnavailable'>;
type Context = Pick<
  AppShellContextType,
  'llmConnections' | 'workspaceDefaultLlmConnection' | 'workspaceDefaultModel'
>;

const NO_CONNECTIONS: LlmConnectionWithStatus[] = [];

/**
 * The models that a session can choose from, and the one that its next message goes to. Where `missingModelName` is set, the
 * composer chooses `model` before it sends.
 */
export function useModelChoice({
  currentModel,
  currentConnection,
  connectionUnavailable,
}: ModelSetting): ModelChoice & { connections: LlmConnectionWithStatus[] } {
  const context = useOptionalAppShellContext();
  const connections = context?.llmConnections ?? NO_CONNECTIONS;
  const workspaceConnection = context?.workspaceDefaultLlmConnection;
  const workspaceModel = context?.workspaceDefaultModel;
  return useMemo(
    () => ({
      connections,
      ...getModelChoice({
        currentModel,
        currentConnection,
        connectionUnavailable,
        connections,
        workspaceConnection,
        workspaceModel,
      }),
    }),
    [
      currentModel,
      currentConnection,
      connectionUnavailable,
      connections,
      workspaceConnection,
      workspaceModel,
    ],
  );
}

/** For a message that is about to go: its connection would refuse a model that it does not offer any more. */
export function replaceMissingModel(
  {
    currentModel,
    currentConnection,
    connectionUnavailable,
    onModelChange,
  }: ModelSetting & Pick<FreeFormInputProps, 'onModelChange'>,
  context: Context | null,
): void {
  const { missingModelName, model, connection } = getModelChoice({
    currentModel,
    currentConnection,
    connectionUnavailable,
    connections: context?.llmConnections ?? NO_CONNECTIONS,
    workspaceConnection: context?.workspaceDefaultLlmConnection,
  });
  if (missingModelName) onModelChange(model, connection?.slug);
}
