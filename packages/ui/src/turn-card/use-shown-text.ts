import { useEffect, useRef, useState } from 'react';
import { STREAMING_BUFFER_CONFIG } from '../turns/streaming-buffer.ts';

const { CONTENT_THROTTLE_MS } = STREAMING_BUFFER_CONFIG;

/** Gives an arriving text a few times a second at most, and a finished one at once. */
export function useShownText(text: string, isStreaming: boolean): string {
  const [shown, setShown] = useState(text);
  const updatedAt = useRef<number>(undefined);

  useEffect(() => {
    updatedAt.current ??= Date.now();
    if (!isStreaming) return;
    const update = () => {
      updatedAt.current = Date.now();
      setShown(text);
    };
    const timer = setTimeout(update, updatedAt.current + CONTENT_THROTTLE_MS - Date.now());
    return () => clearTimeout(timer);
  }, [text, isStreaming]);

  return isStreaming ? shown : text;
}
