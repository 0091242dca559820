import type { ExternalToast, toast as showToast } from 'sonner';

// The window is there before what draws toasts. Those that are asked for until then wait for it.

/** All toasts stand in one place and look alike; a toast has no say in that. */
export type AppToastOptions = Omit<ExternalToast, 'position' | 'className'>;

type Library = typeof showToast;
type Message = Parameters<Library>[0];

let provide = (_library: Library) => {};
const library = new Promise<Library>((resolve) => (provide = resolve));
let lastId = 0;

/** Called by the window's `Toaster` when it can show them. */
export const provideToasts = (loaded: Library) => provide(loaded);

const inOurStyle =
  (choose: (loaded: Library) => Library['info'], usual: AppToastOptions = {}) =>
  (message: Message, options?: AppToastOptions): string | number => {
    const id = options?.id ?? `toast-${++lastId}`;
    const ours = { position: undefined, className: undefined };
    void library.then((loaded) => choose(loaded)(message, { ...usual, ...options, ...ours, id }));
    return id;
  };

export const toast = Object.assign(
  inOurStyle((loaded) => loaded),
  {
    success: inOurStyle(({ success }) => success),
    /** It stays until it is closed: whoever looks away for a moment has to learn of it too. */
    error: inOurStyle(({ error }) => error, { duration: Infinity }),
    info: inOurStyle(({ info }) => info),
    warning: inOurStyle(({ warning }) => warning),
    loading: inOurStyle(({ loading }) => loading),
    /** Without an id, all of them. */
    dismiss: (id?: string | number) => void library.then(({ dismiss }) => dismiss(id)),
  },
);
