import { getPathBasename, PATH_SEP } from '../../environment/platform.ts';

/** Says where an agent works. Within the home folder, the way to that is left out. */
export function formatPathForDisplay(path: string, homeDir: string): string {
  return `in ${leaveOutHome(path, homeDir)}`;
}

function leaveOutHome(path: string, homeDir: string): string {
  if (!homeDir || !path.startsWith(homeDir)) return path;
  const rest = path.slice(homeDir.length);
  if (rest === '') return PATH_SEP;
  // A folder beside the home folder may begin with its name.
  return rest.startsWith(PATH_SEP) ? rest.slice(PATH_SEP.length) : path;
}

/** The root of a disk has no name. */
export function getFolderName(path: string): string {
  return getPathBasename(path) || 'Folder';
}

/** Gives the folders that can be chosen instead of the current one, by their names. */
export function sortOtherFolders(dirs: readonly string[], current: string | undefined): string[] {
  return dirs
    .filter((path) => path !== current)
    .sort((one, other) =>
      getPathBasename(one).toLowerCase().localeCompare(getPathBasename(other).toLowerCase()),
    );
}

/** Looks in the name and in the whole path. */
export function filterFolders(dirs: string[], filter: string): string[] {
  const wanted = filter.trim().toLowerCase();
  return dirs.filter((path) => `${getPathBasename(path)} ${path}`.toLowerCase().includes(wanted));
}
