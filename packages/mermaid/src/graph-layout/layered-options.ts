import type { LayoutOptions } from './layout-engine.ts';

/** Pixels. */
export interface Spacing {
  padding: number;
  nodeSpacing: number;
  layerSpacing: number;
}

export type EngineDirection = 'DOWN' | 'UP' | 'RIGHT' | 'LEFT';

/** From here on a tidy layout would take minutes, and nobody could tell it from another. */
const MANY_EDGES = 100;

/** Asks for layers with edges at right angles. What is written first comes first, unless `keepsOrder` is false. */
export function layeredOptions(
  { nodeSpacing, layerSpacing }: Spacing,
  edgeCount: number,
  keepsOrder = true,
): LayoutOptions {
  const isDense = edgeCount > MANY_EDGES;
  return {
    'elk.algorithm': 'layered',
    'elk.edgeRouting': 'ORTHOGONAL',
    'elk.spacing.nodeNode': `${nodeSpacing}`,
    'elk.layered.spacing.nodeNodeBetweenLayers': `${layerSpacing}`,
    'elk.layered.spacing.edgeNodeBetweenLayers': `${layerSpacing * 0.4}`,
    'elk.spacing.nodeSelfLoop': `${layerSpacing * 0.4}`,
    // The diagram begins where its arrows begin, and nodes stand in the middle of what follows them.
    'elk.layered.cycleBreaking.strategy': 'DEPTH_FIRST',
    'elk.layered.nodePlacement.bk.fixedAlignment': 'BALANCED',
    ...(isDense && { 'elk.layered.thoroughness': '1' }),
    ...(keepsOrder && !isDense && { 'elk.layered.considerModelOrder.strategy': 'NODES_AND_EDGES' }),
  };
}

/** What only the root is asked. */
export function rootOptions(direction: EngineDirection, padding: number): LayoutOptions {
  return {
    'elk.direction': direction,
    'elk.padding': sides(padding, padding),
    // Relative to the node that lists the edge.
    'elk.json.edgeCoords': 'PARENT',
  };
}

export function sides(top: number, others: number): string {
  return `[top=${top},left=${others},bottom=${others},right=${others}]`;
}
