import { useState } from 'react';

/**
 * For answers that may come late: each call starts a request and gives the test whether it is still the newest one.
 * A choice of the user counts as a request, so that no older answer undoes it.
 */
export function useNewestAnswer(): () => () => boolean {
  return useState(createCounter)[0];
}

function createCounter() {
  let newest = 0;
  return () => {
    newest += 1;
    const own = newest;
    return () => own === newest;
  };
}
