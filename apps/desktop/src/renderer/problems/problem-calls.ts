import type { Problem } from '#contract';

/** Calls back with what is wrong now, and with the whole list after each change. Returns the function that ends this. */
export function followProblems(onChange: (problems: Problem[]) => void): () => void {
  const { getProblems, onProblemsChanged } = window.windowBridge;
  let isCurrent = true;
  const stop = onProblemsChanged((problems) => {
    isCurrent = false;
    onChange(problems);
  });
  getProblems()
    .then((problems) => {
      // A change that came first is newer than this answer.
      if (isCurrent) onChange(problems);
    })
    .catch((error: unknown) => console.error('Failed to ask for problems:', error));
  return () => {
    isCurrent = false;
    stop();
  };
}
