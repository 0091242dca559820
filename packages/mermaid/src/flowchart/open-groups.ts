import type { MermaidGraph, MermaidSubgraph } from './graph.ts';
import { listsNode } from './group-tree.ts';

/** The groups that a parser stands in, the innermost last. */
export type OpenGroups = MermaidSubgraph[];

export function openGroup(groups: OpenGroups, id: string, label: string): void {
  groups.push({ id, label, nodeIds: [], children: [] });
}

/** Hands the innermost group to the one around it. */
export function closeGroup(groups: OpenGroups, graph: MermaidGraph): void {
  const closed = groups.pop();
  if (!closed) throw new Error('A group ends that has never begun.');
  (groups.at(-1)?.children ?? graph.subgraphs).push(closed);
}

/** Called at the end of the text. */
export function requireAllClosed([open]: OpenGroups): void {
  if (open) throw new Error(`The group "${open.label}" has no end.`);
}

export function trackInSubgraph(groups: OpenGroups, id: string): void {
  const group = groups.at(-1);
  if (group && !group.nodeIds.includes(id)) group.nodeIds.push(id);
}

/** What is only named in a group stands there, unless it has a place in another one. */
export function trackUnlessPlaced(groups: OpenGroups, id: string, { subgraphs }: MermaidGraph): void {
  if (groups.length === 0) return;
  if (![...groups, ...subgraphs].some((group) => listsNode(group, id))) trackInSubgraph(groups, id);
}
