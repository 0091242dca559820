/** What a line is by its beginning, in the order in which it is told. */
const KINDS: [name: string, pattern: RegExp][] = [
  ['imports', /^(?:import|from|require|use)\b/],
  ['exports', /^export\b/],
  ['functions', /^(?:async\s+)?(?:function|const\s+\w+\s*=.*=>|(?:def|fn)\s)/],
  ['classes', /^(?:class|struct|interface|type)\s/],
  ['tests', /^(?:(?:describe|it|test)\b|def test_)/],
  ['comments', /^(?:\/\/|\/\*|#|"""|''')/],
  ['config', /^(?:\w+|"\w+"|'\w+')\s*[:=]/],
];

/** Says in four lines what stands where in a long file, so that a part of it can be chosen. */
export function summarizeSections(lines: string[]): string[] {
  const length = Math.ceil(lines.length / 4);
  return [0, 1, 2, 3].map((index) => {
    const first = index * length;
    const last = index === 3 ? lines.length : first + length;
    return `  Lines ${first + 1}-${last}: ${summarizeSection(lines.slice(first, last))}`;
  });
}

export function summarizeSection(lines: string[]): string {
  const trimmed = lines.map((line) => line.trim());
  const found = KINDS.filter(([, pattern]) => trimmed.some((line) => pattern.test(line)));
  return found.map(([name]) => name).join(', ') || 'code/text';
}
