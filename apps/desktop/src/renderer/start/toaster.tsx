import '../kit/toasts/toasts.css';
import { useEffect, type SyntheticEvent } from 'react';
import { toast, Toaster as ToastHost, type ToasterProps } from 'sonner';
import { provideToasts } from '../kit/toasts/toast.ts';
import { useTheme } from '../theme/ThemeContext.tsx';

/** An error stays for a while, so none lies over the title of a chat and the buttons beside it. */
const BELOW_HEADER = { top: 64 };

/** The library gives the focus back to where it was before. It forgets to when a button closes its toast. */
function leave({ target }: SyntheticEvent): void {
  if (target instanceof HTMLElement) target.blur();
}

/** Shows the toasts of a window. There is one, at the root; `kit/toasts/toasts.css` holds the rest of their look. */
export function Toaster(props: ToasterProps) {
  const { isDark } = useTheme();
  // An effect of the host below has run by then: it listens.
  useEffect(() => provideToasts(toast), []);
  return (
    // A dialog or menu takes a press that it hears of for one beside it, and closes.
    <div
      onKeyDown={(event) => event.key === 'Escape' && leave(event)}
      onClick={leave}
      onBlur={({ target, currentTarget, relatedTarget }) => {
        // Toasts that are being read stay, and the library sees only the pointer leave them, or the end of a drag.
        if (!currentTarget.contains(relatedTarget))
          target.dispatchEvent(new Event('dragend', { bubbles: true }));
      }}
      onPointerDown={(event) => event.stopPropagation()}
      onMouseDown={(event) => {
        // The focus stays where the user works: the button goes with its toast.
        if (event.target instanceof Element && event.target.closest('button')) event.preventDefault();
      }}
    >
      <ToastHost
        theme={isDark ? 'dark' : 'light'}
        position="top-right"
        offset={BELOW_HEADER}
        mobileOffset={BELOW_HEADER}
        closeButton
        swipeDirections={['right']}
        {...props}
      />
    </div>
  );
}
