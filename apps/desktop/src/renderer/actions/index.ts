export {
  ActionRegistryProvider,
  useAction,
  useActionLabel,
  useActionRegistry,
} from './ActionRegistryContext.tsx';
export {
  actionList,
  actions,
  actionsByCategory,
  type ActionDefinition,
  type ActionId,
  type ActionScope,
} from './definitions.ts';
export type { ActionHandler } from './registry.ts';
