import { createElement, useEffect, useState, type ComponentType } from 'react';

/**
 * Gives a hook for a module that is loaded when the first component asks for it, and undefined until then. React's
 * `lazy` would do, but it keeps what it shows meanwhile for a third of a second.
 */
export function createLateModule<Module extends object>(load: () => Promise<Module>) {
  let loaded: Module | undefined;
  const loadOnce = async () => (loaded ??= await load());

  function useLateModule(): Module | undefined {
    const [module, setModule] = useState(loaded);
    const [failure, setFailure] = useState<{ error: unknown }>();

    useEffect(() => {
      if (module) return;
      loadOnce().then(setModule, (error: unknown) => setFailure({ error }));
    }, [module]);

    if (failure) throw failure.error;
    return module;
  }

  return Object.assign(useLateModule, {
    /** For what has to be there at once when it is needed. If this fails, whoever needs it says so. */
    preload: () => void loadOnce().catch(() => {}),
  });
}

/** Gives a component that is loaded when it is first drawn, and draws nothing until then. */
export function createLateComponent<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  const useModule = createLateModule(async () => ({ Component: await load() }));

  function LateComponent(props: Props) {
    const module = useModule();
    return module && createElement(module.Component, props);
  }

  return Object.assign(LateComponent, { preload: useModule.preload });
}
