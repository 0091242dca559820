import { slugify } from '../../../workspace/slugify.ts';
import { checkPlace } from './workspace-calls.ts';

/** For names without a Latin letter or digit, such as "東京". */
const NAMELESS = 'workspace';

/** The slug is that of the folder, and null for a name that leaves it open. Punctuation alone is no name. */
export function readWorkspaceName(name: string): { isName: boolean; slug: string | null } {
  return { isName: !/^[\s\p{P}]*$/u.test(name), slug: slugify(name) || null };
}

/** Several names may leave the name of the folder open. Each gets one that is free. */
export async function findOpenPlace(parentFolder?: string): Promise<string> {
  for (let number = 1; ; number += 1) {
    const place = await checkPlace(number === 1 ? NAMELESS : `${NAMELESS}-${number}`, parentFolder);
    if (!place.exists) return place.path;
  }
}
