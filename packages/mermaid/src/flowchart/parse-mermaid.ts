import type { MermaidGraph } from './graph.ts';
import { parseFlowchart } from './parse-flowchart.ts';
import { parseStateDiagram } from './parse-state-diagram.ts';

export type * from './graph.ts';

/**
 * Reads a flowchart or state diagram and leaves out what it cannot read. Throws when the text is empty or its first
 * line names neither kind.
 */
export function parseMermaid(text: string): MermaidGraph {
  const lines = cleanLines(text);
  const [header] = lines;
  if (header === undefined) throw new Error('Empty mermaid diagram');
  return /^stateDiagram(?:-v2)?$/i.test(header) ? parseStateDiagram(lines) : parseFlowchart(lines);
}

/** Gives the lines of a diagram without blanks around them, empty ones and comments. */
export function cleanLines(text: string): string[] {
  return text
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '' && !line.startsWith('%%'));
}
