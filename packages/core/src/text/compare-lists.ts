/** Items in a row that both lists have, or only one of them. */
export interface ListRun {
  kind: 'kept' | 'removed' | 'added';
  items: string[];
}

/** Where an item that stays stands in the old list and in the new one. */
type Place = readonly [oldIndex: number, newIndex: number];

/** In pairs of items. More would hold the window, and cost too much memory. */
const MOST_COMPARISONS = 100_000_000;

/** Says what has changed between two lists, of lines or of words. Where too much differs to be compared, all of that has. */
export function compareLists(before: string[], after: string[]): ListRun[] {
  const runs: ListRun[] = [];
  let [oldStart, newStart] = [0, 0];
  const end: Place = [before.length, after.length];
  for (const [oldIndex, newIndex] of [...findKept(before, after), end]) {
    const removed = before.slice(oldStart, oldIndex);
    const added = after.slice(newStart, newIndex);
    if (removed.length > 0) runs.push({ kind: 'removed', items: removed });
    if (added.length > 0) runs.push({ kind: 'added', items: added });
    [oldStart, newStart] = [oldIndex + 1, newIndex + 1];
    const kept = before[oldIndex];
    if (kept === undefined) continue;
    const last = runs.at(-1);
    if (last?.kind === 'kept') last.items.push(kept);
    else runs.push({ kind: 'kept', items: [kept] });
  }
  return runs;
}

function findKept(before: string[], after: string[]): Place[] {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let same = 0;
  while (same < shorter - start && before.at(-1 - same) === after.at(-1 - same)) same++;
  const [oldEnd, newEnd] = [before.length - same, after.length - same];
  const common = findCommon(before.slice(start, oldEnd), after.slice(start, newEnd));
  return [
    ...Array.from({ length: start }, (_, index): Place => [index, index]),
    ...common.map(([oldIndex, newIndex]): Place => [start + oldIndex, start + newIndex]),
    ...Array.from({ length: same }, (_, index): Place => [oldEnd + index, newEnd + index]),
  ];
}

/** Finds a longest common subsequence, from its end to its beginning. */
function findCommon(before: string[], after: string[]): Place[] {
  if (before.length * after.length > MOST_COMPARISONS) return [];
  const states = [...followCommon(before, after)];
  const belongs = (oldIndex: number, newIndex: number) =>
    newIndex >= 0 && ((states[newIndex]! >> BigInt(oldIndex)) & 1n) === 0n;
  const common: Place[] = [];
  let [oldIndex, newIndex] = [before.length - 1, after.length - 1];
  while (oldIndex >= 0 && newIndex >= 0) {
    if (!belongs(oldIndex, newIndex)) oldIndex--;
    else if (belongs(oldIndex, newIndex - 1)) newIndex--;
    else common.push([oldIndex--, newIndex--]);
  }
  return common.reverse();
}

/**
 * Follows the longest common subsequence while the new list grows. All items of the old one are compared at once: each is a
 * bit of one number, and is 0 when it belongs to the subsequence.
 */
export function* followCommon(before: string[], after: string[]): Generator<bigint, void> {
  const places = new Map<string, bigint>();
  for (const [index, item] of before.entries()) {
    places.set(item, (places.get(item) ?? 0n) | (1n << BigInt(index)));
  }
  const all = (1n << BigInt(before.length)) - 1n;
  let bits = all;
  for (const item of after) {
    const matches = bits & (places.get(item) ?? 0n);
    if (matches) bits = ((bits + matches) | (bits - matches)) & all;
    yield bits;
  }
}
