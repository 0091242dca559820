/** Whether the user wants none. Style sheets stop theirs by themselves; scripts have to ask. */
export const isMotionReduced = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

export const getScrollBehavior = (): ScrollBehavior => (isMotionReduced() ? 'instant' : 'smooth');
