import { Toaster as ToastHost, type ToasterProps } from 'sonner';
import { useTheme } from '../../context/ThemeContext.tsx';

/** Shows the toasts of a window. There is one, at the root; `styles/toasts.css` holds the rest of their look. */
export function Toaster(props: ToasterProps) {
  const { isDark } = useTheme();
  return (
    <ToastHost
      theme={isDark ? 'dark' : 'light'}
      position="top-right"
      closeButton
      swipeDirections={['right']}
      {...props}
    />
  );
}
