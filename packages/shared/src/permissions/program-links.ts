import { readlinkSync } from 'node:fs';
import { isAbsolute, join, sep } from 'node:path';
import { toRealPath } from '../paths/real-path.ts';

// Some links lead elsewhere for each program that follows them: `/proc/self/cwd/.netrc`, `/dev/stdin/.netrc`. What we find there is
// not what a command finds.

const BEHIND_LINK = /\/(?:proc\/[^/]+\/(?:task\/[^/]+\/)?(?:cwd|root|fd\/[^/]+)|dev\/(?:fd\/[^/]+|std\w+))\//;
/** The system follows no more either. */
const MOST_LINKS = 40;

export function namesProgramLink(text: string): boolean {
  return BEHIND_LINK.test(text);
}

/** Tells whether a whole path leads through such a link, also by another one that somebody has put into a folder. */
export function followsProgramLink(path: string, count = 0): boolean {
  if (sep !== '/' || toRealPath(path) === path) return false;
  const names = path.split(sep);
  let folder: string = sep;
  for (const [index, name] of names.entries()) {
    const place = join(folder, name);
    const others = names.slice(index + 1);
    if (namesProgramLink([place, ...others].join(sep))) return true;
    const target = readLink(place);
    if (target !== undefined) {
      const start = isAbsolute(target) ? target : `${folder}/${target}`;
      return count < MOST_LINKS && followsProgramLink([start, ...others].join(sep), count + 1);
    }
    folder = place;
  }
  return false;
}

function readLink(path: string): string | undefined {
  try {
    return readlinkSync(path);
  } catch {
    return undefined;
  }
}
