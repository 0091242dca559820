// @ts-check
import { basename } from 'node:path';

// Litter of file managers, editors and version control, and tests that stand beside what they test.
const neverShipped = [
  /^\.DS_Store$/,
  /^\._/,
  /^(thumbs\.db|desktop\.ini)$/i,
  /~$/,
  /^\..*\.sw[a-p]$/,
  /^\.git/,
  /\.test\.[^.]+$/,
];

/**
 * Answers a recursive copy of the build whether an entry ships.
 * @param {string} source
 */
export function buildCopyFilter(source) {
  const name = basename(source);
  return !neverShipped.some((pattern) => pattern.test(name));
}
