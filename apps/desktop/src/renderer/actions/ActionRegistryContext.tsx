import { createContext, use, useEffect, useEffectEvent, useState, type ReactNode } from 'react';
import type { ActionId } from './definitions.ts';
import { createActionRegistry, type ActionHandler, type ActionRegistryContextType } from './registry.ts';

const ActionRegistryContext = createContext<ActionRegistryContextType | null>(null);

export function ActionRegistryProvider({ children }: { children: ReactNode }) {
  const [registry] = useState(createActionRegistry);
  useEffect(() => {
    // Before any element sees the key.
    window.addEventListener('keydown', registry.handleKeyDown, { capture: true });
    return () => window.removeEventListener('keydown', registry.handleKeyDown, { capture: true });
  }, [registry]);
  return <ActionRegistryContext value={registry}>{children}</ActionRegistryContext>;
}

export function useActionRegistry(): ActionRegistryContextType {
  const registry = use(ActionRegistryContext);
  if (!registry) throw new Error('useActionRegistry must be used within ActionRegistryProvider');
  return registry;
}

/** Does the action while the component is mounted. Whether it asks `enabled` is decided when it mounts. */
export function useAction(
  actionId: ActionId,
  handler: () => void,
  options: Pick<ActionHandler, 'enabled'> = {},
): void {
  const { register } = useActionRegistry();
  const handle = useEffectEvent(handler);
  const hasCondition = useEffectEvent(() => options.enabled !== undefined);
  const isEnabled = useEffectEvent(() => options.enabled?.() ?? false);
  useEffect(
    () =>
      register({
        actionId,
        handler: () => handle(),
        enabled: hasCondition() ? () => isEnabled() : undefined,
      }),
    [actionId, register],
  );
}

/** What a control says of the action that it does. */
export function useActionLabel(actionId: ActionId) {
  const { getAction, getHotkeyDisplay } = useActionRegistry();
  const { label, description } = getAction(actionId);
  return { label, description, hotkey: getHotkeyDisplay(actionId) };
}
