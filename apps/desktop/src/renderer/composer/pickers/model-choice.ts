import { canThink, findConnectionModel, getUsualModel } from '@zentrove/core/models/connection-model';
import {
  isCompatProvider,
  resolveEffectiveConnectionSlug,
  type LlmConnectionWithStatus,
} from '@zentrove/core/models/llm-connection';
import {
  ANTHROPIC_MODELS,
  DEFAULT_MODEL,
  getModelName,
  type ConnectionModel,
} from '@zentrove/core/models/models';

interface ModelSetting {
  /** Empty as long as nobody has chosen one. */
  currentModel: string;
  currentConnection?: string;
  connectionUnavailable?: boolean;
  connections: LlmConnectionWithStatus[];
  /** What the chats of the workspace go to, where nothing else was chosen. */
  workspaceConnection?: string;
  workspaceModel?: string;
}

export interface ModelChoice {
  /** The one that the next message takes. */
  connection?: LlmConnectionWithStatus;
  /** The connection leaves no choice. */
  fixedModel?: string;
  models: readonly ConnectionModel[];
  /** What the next message goes to. */
  model: string;
  modelName: string;
  /** The name of the chosen model, when the connection does not offer it any more. `model` takes its place. */
  missingModelName?: string;
  canThink: boolean;
}

/** Says which model the next message of a session goes to, and which ones it could go to. */
export function getModelChoice({
  currentModel,
  currentConnection,
  connectionUnavailable = false,
  connections,
  workspaceConnection,
  workspaceModel,
}: ModelSetting): ModelChoice {
  const slug = resolveEffectiveConnectionSlug(currentConnection, workspaceConnection, connections);
  const connection = connections.find((one) => one.slug === slug);
  const fixedModel = connection && getFixedModel(connection);
  const offered = connection?.models?.length ? connection.models : ANTHROPIC_MODELS;
  const models = connectionUnavailable ? [] : offered;
  const wanted = currentModel || (!connectionUnavailable && workspaceModel) || '';
  const known = connection && findConnectionModel(connection, wanted);
  const model = fixedModel ?? known ?? (connection ? getUsualModel(connection) : wanted || DEFAULT_MODEL);
  const isMissing = Boolean(connection && currentModel && !fixedModel && !known) && !connectionUnavailable;
  return {
    connection,
    fixedModel,
    models,
    model,
    modelName: getModelName(model, models),
    missingModelName: isMissing ? getModelName(currentModel) : undefined,
    canThink: !connection || canThink(connection, model),
  };
}

/** An endpoint of one's own often serves a single model. */
function getFixedModel({ providerType, models, defaultModel }: LlmConnectionWithStatus): string | undefined {
  const hasOne = (models?.length ?? 0) <= 1;
  return isCompatProvider(providerType) && hasOne ? (defaultModel ?? undefined) : undefined;
}

/** An empty list is one that somebody has emptied. */
export function getModelsOf({ models }: LlmConnectionWithStatus): readonly ConnectionModel[] {
  return models ?? ANTHROPIC_MODELS;
}
