/** The executable of a browser that can draw the app's windows; a path or the name of a command may be preferred. */
export function findBrowser(preferred?: string): string | undefined;
/** Whether the system keeps this browser from hidden folders, where apps have their data. */
export function isFromSnap(path: string): boolean;
