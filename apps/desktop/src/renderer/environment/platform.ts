const platform = typeof navigator === 'undefined' ? '' : navigator.platform.toLowerCase();

export const isMac = platform.includes('mac');
export const isWindows = platform.includes('win');
export const isLinux = platform.includes('linux');
/** What the system calls the program that shows folders. */
export const FILE_MANAGER = isMac ? 'Finder' : isWindows ? 'Explorer' : 'Files';
export const PATH_SEP = isWindows ? '\\' : '/';

export function getPathBasename(path: string): string {
  return path.split(PATH_SEP).at(-1) ?? '';
}

/** Lower-case and without its dot. A name without a dot is its own extension. */
export function getFileExtension(name: string): string {
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase();
}
