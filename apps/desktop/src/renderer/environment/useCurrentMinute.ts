import { useEffect, useState } from 'react';

const MINUTE_MS = 60_000;

/** The present time, renewed once a minute: enough for ages that are shown in words. */
export function useCurrentMinute(): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), MINUTE_MS);
    return () => clearInterval(timer);
  }, []);
  return now;
}
