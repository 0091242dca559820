import { getModelsForProviderType, type LlmConnection } from './llm-connection.ts';
import { DEFAULT_MODEL, findSmallModel, getModelId, getModelShortName, MODEL_REGISTRY } from './models.ts';

/** The names by which people and agents call models, whatever the ones of a connection are called. */
export const MODEL_NAMES = ['haiku', 'sonnet', 'opus'] as const;

/** What a connection says of its models. */
export type ConnectionModels = Pick<LlmConnection, 'providerType' | 'models' | 'defaultModel'>;

/**
 * Finds the model of a connection that somebody means: by its id, a part of that, or one of the names of models, which every
 * connection has something for. Gives nothing for a model that the connection lacks.
 */
export function findConnectionModel(connection: ConnectionModels, wanted: string): string | undefined {
  const { providerType, defaultModel } = connection;
  const models = connection.models?.length ? connection.models : getModelsForProviderType(providerType);
  const ids = models.map(getModelId);
  if (wanted === defaultModel || ids.includes(wanted)) return wanted;
  const name = wanted.trim().toLowerCase();
  const found = name && ids.find((id) => id.toLowerCase().includes(name));
  if (found || !MODEL_NAMES.some((known) => known === name)) return found || undefined;
  return (name === 'haiku' && findSmallModel({ models })) || defaultModel || ids[0];
}

/** What a connection works with where nobody has chosen, or what was chosen is gone. */
export function getUsualModel({ defaultModel, models }: ConnectionModels): string {
  const [first = DEFAULT_MODEL] = models ?? [];
  return defaultModel || getModelId(first);
}

/** Gives the model of a connection that does the work of another one, such as its own Sonnet or its default for any Sonnet. */
export function findNearestModel(connection: ConnectionModels, wanted: string): string | undefined {
  return (
    findConnectionModel(connection, wanted) ?? findConnectionModel(connection, getModelShortName(wanted))
  );
}

/**
 * Gives the model that an agent means, which knows those of the app by all of their names and the others by their ids.
 * @param connection without one, there are the models of the app
 */
export function findNamedModel(
  name: string,
  connection: ConnectionModels = { providerType: 'anthropic' },
): string | undefined {
  const wanted = name.toLowerCase();
  const shipped = MODEL_REGISTRY.find((model) =>
    [model.id, model.shortName, model.name].some((known) => known.toLowerCase() === wanted),
  );
  return shipped
    ? (findNearestModel(connection, shipped.id) ?? shipped.id)
    : findConnectionModel(connection, name);
}

/** Whether a model can be asked to reason. Most can, and a bare id says nothing of it. */
export function canThink({ models }: Pick<LlmConnection, 'models'>, modelId: string): boolean {
  const model = models?.find((one) => getModelId(one) === modelId);
  return typeof model !== 'object' || model.supportsThinking !== false;
}
