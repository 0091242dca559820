import type { MermaidGraph, MermaidSubgraph } from './graph.ts';

/** The groups that a parser stands in, the innermost last. */
export type OpenGroups = MermaidSubgraph[];

export function openGroup(groups: OpenGroups, id: string, label: string): void {
  groups.push({ id, label, nodeIds: [], children: [] });
}

/** Hands the innermost group to the one around it. A group that is never closed is lost. */
export function closeGroup(groups: OpenGroups, graph: MermaidGraph): void {
  const closed = groups.pop();
  if (closed) (groups.at(-1)?.children ?? graph.subgraphs).push(closed);
}

export function trackInSubgraph(groups: OpenGroups, id: string): void {
  const group = groups.at(-1);
  if (group && !group.nodeIds.includes(id)) group.nodeIds.push(id);
}
