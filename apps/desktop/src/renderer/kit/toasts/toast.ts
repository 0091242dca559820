import { toast as showToast, type ExternalToast } from 'sonner';

/** All toasts stand in one place and look alike; a toast has no say in that. */
export type AppToastOptions = Omit<ExternalToast, 'position' | 'className'>;

type Show = typeof showToast.info;

const inOurStyle =
  (show: Show) =>
  (message: Parameters<Show>[0], options?: AppToastOptions): ReturnType<Show> => {
    if (!options) return show(message);
    return show(message, { ...options, position: undefined, className: undefined });
  };

export const toast = Object.assign(inOurStyle(showToast), {
  success: inOurStyle(showToast.success),
  /** It stays until it is closed: whoever looks away for a moment has to learn of it too. */
  error: inOurStyle((message, options) => showToast.error(message, { duration: Infinity, ...options })),
  info: inOurStyle(showToast.info),
  warning: inOurStyle(showToast.warning),
  loading: inOurStyle(showToast.loading),
  dismiss: showToast.dismiss,
});
