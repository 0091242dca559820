import type { MouseEvent } from 'react';

/** The second click of a double click would undo the first one, or answer what has taken its place. */
export function onSingleClick(act: () => void): (event: MouseEvent) => void {
  return ({ detail }) => {
    if (detail < 2) act();
  };
}
