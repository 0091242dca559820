import { useState } from 'react';

/** State that the caller may set by giving another value. Without one, it stays as it is. */
export function useGivenState<Value>(given: Value | undefined, first: Value) {
  const [value, setValue] = useState(given ?? first);
  const [lastGiven, setLastGiven] = useState(given);
  // Not in an effect: the old value would be drawn once more.
  if (given !== lastGiven) {
    setLastGiven(given);
    if (given !== undefined) setValue(given);
  }
  return [value, setValue] as const;
}
