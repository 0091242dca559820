import { useEffect, useState } from 'react';

const SHOWN_MS = 5000;
const FADE_MS = 300;

/** Shows texts one after the other. */
export function RotatingPlaceholder({ texts }: { texts: readonly string[] }) {
  const [index, setIndex] = useState(0);
  const [isFading, setIsFading] = useState(false);
  const count = texts.length;

  useEffect(() => {
    if (count < 2) return undefined;
    let fade: ReturnType<typeof setTimeout> | undefined;
    const rotation = setInterval(() => {
      setIsFading(true);
      fade = setTimeout(() => {
        setIndex((shown) => (shown + 1) % count);
        setIsFading(false);
      }, FADE_MS);
    }, SHOWN_MS);
    return () => {
      clearInterval(rotation);
      clearTimeout(fade);
      setIsFading(false);
    };
  }, [count]);

  return (
    <span
      className="transition-opacity ease-in-out"
      style={{ opacity: isFading ? 0 : 1, transitionDuration: `${FADE_MS}ms` }}
    >
      {texts[index % count]}
    </span>
  );
}
