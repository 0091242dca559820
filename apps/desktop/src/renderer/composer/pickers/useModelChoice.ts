import { useMemo } from 'react';
import type { LlmConnectionWithStatus } from '#contract';
import { useOptionalAppShellContext } from '../../shell-context/AppShellContext.tsx';
import type { FreeFormInputProps } from '../free-form/free-form-props.ts';
import { getModelChoice, type ModelChoice } from './model-choice.ts';

type ModelSetting = Pick<FreeFormInputProps, 'currentModel' | 'currentConnection' | 'connectionUnavailable'>;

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
  const workspaceDefault = context?.workspaceDefaultLlmConnection;
  return useMemo(
    () => ({
      connections,
      ...getModelChoice({
        currentModel,
        currentConnection,
        connectionUnavailable,
        connections,
        workspaceDefault,
      }),
    }),
    [currentModel, currentConnection, connectionUnavailable, connections, workspaceDefault],
  );
}
