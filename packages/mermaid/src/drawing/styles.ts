/** Pixels. */
export const FONT_SIZES = { nodeLabel: 13, edgeLabel: 11, groupHeader: 12 };

export const FONT_WEIGHTS = { nodeLabel: 500, edgeLabel: 400, groupHeader: 600 };

/** Between the label of a flowchart node and its outline. */
export const NODE_PADDING = { horizontal: 20, vertical: 10, diamondExtra: 24 };

export const STROKE_WIDTHS = { outerBox: 1, innerBox: 0.75, connector: 1 };

/** Moves a line of text down so that its middle lies on its `y`. */
export const TEXT_BASELINE_SHIFT = '0.35em';

export const ARROW_HEAD = { width: 8, height: 5 };

const MONO_FONT = "'JetBrains Mono'";
export const MONO_FONT_STACK = `${MONO_FONT}, 'SF Mono', 'Fira Code', ui-monospace, monospace`;
