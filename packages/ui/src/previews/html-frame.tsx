import { useLayoutEffect, useRef, useState, type CSSProperties } from 'react';
import { cn } from '../cn.ts';
import { usePlatform } from '../context/platform.tsx';
import { injectBaseTarget } from './base-target.ts';
import { followLink } from './follow-link.ts';

interface HtmlFrameProps {
  html: string;
  title: string;
  className?: string;
  style?: CSSProperties;
  /** Called when the page can be seen, and once more when its pictures are there. */
  onReady?: (page: Document) => void;
}

/** Shows a page that a stranger has written. Nothing in it runs, and its links open outside the app. */
export function HtmlFrame({ html, className, onReady, ...rest }: HtmlFrameProps) {
  const { onOpenUrl } = usePlatform();
  const callbacks = useRef({ onOpenUrl, onReady });
  useLayoutEffect(() => {
    callbacks.current = { onOpenUrl, onReady };
  });

  const [watch] = useState(() => (frame: HTMLIFrameElement | null) => {
    if (!frame) return;
    const handleClick = (event: MouseEvent) => followLink(event, (url) => callbacks.current.onOpenUrl?.(url));
    const handleKey = ({ key }: KeyboardEvent) => {
      // The keys that are pressed in a frame stay there, and an overlay could not be closed.
      if (key === 'Escape') frame.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    };
    // The page's load event waits for its pictures, perhaps forever.
    let waiting = requestAnimationFrame(prepare);
    function prepare() {
      cancelAnimationFrame(waiting);
      const page = frame!.contentDocument;
      if (page?.URL !== 'about:srcdoc' || page.readyState === 'loading') {
        waiting = requestAnimationFrame(prepare);
        return;
      }
      page.addEventListener('click', handleClick);
      page.addEventListener('auxclick', handleClick);
      page.addEventListener('keydown', handleKey);
      callbacks.current.onReady?.(page);
    }
    frame.addEventListener('load', prepare);
    return () => {
      cancelAnimationFrame(waiting);
      frame.removeEventListener('load', prepare);
    };
  });

  return (
    <iframe
      {...rest}
      ref={watch}
      sandbox="allow-same-origin allow-top-navigation-by-user-activation"
      srcDoc={injectBaseTarget(html)}
      className={cn('block w-full bg-white [color-scheme:light]', className)}
    />
  );
}
