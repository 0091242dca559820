import { layoutClassDiagram } from './class/layout-class-diagram.ts';
import { parseClassDiagram } from './class/parse-class-diagram.ts';
import { renderClassSvg } from './class/render-class-diagram.ts';
import { DEFAULT_DIAGRAM_COLORS, type DiagramColors } from './drawing/colors.ts';
import { layoutErDiagram } from './er/layout-er-diagram.ts';
import { parseErDiagram } from './er/parse-er-diagram.ts';
import { renderErSvg } from './er/render-er-diagram.ts';
import { layoutFlowchart } from './flowchart/layout-flowchart.ts';
import { cleanLines, parseMermaid } from './flowchart/parse-mermaid.ts';
import { renderFlowchartSvg } from './flowchart/render-flowchart.ts';
import { layoutSequenceDiagram } from './sequence/layout-sequence.ts';
import { parseSequenceDiagram } from './sequence/parse-sequence.ts';
import { renderSequenceSvg } from './sequence/render-sequence.ts';

export type { DiagramColors } from './drawing/colors.ts';
export { setFontService } from './drawing/svg-document.ts';

export interface MermaidRenderOptions extends Partial<DiagramColors> {
  /** Family of all text but members of classes and entities. Default: "Inter". */
  font?: string;
  /** Whether the page shows through. Default: false. */
  transparent?: boolean;
  /** Space around a flowchart or state diagram in pixels. Default: 40. */
  padding?: number;
  /** Space between the nodes of one layer of a flowchart or state diagram. Default: 28. */
  nodeSpacing?: number;
  /** Space between the layers of a flowchart or state diagram. Default: 48. */
  layerSpacing?: number;
}

export type DiagramType = 'flowchart' | 'sequence' | 'class' | 'er';

/**
 * Draws a diagram and gives it as the text of an SVG document. Throws when the text is none of the known kinds.
 *
 * Hundreds of arrows take seconds. A web worker that draws them sets its `onmessage` after this module has loaded, since
 * the layout engine takes it over as it loads.
 */
export function renderMermaid(text: string, options: MermaidRenderOptions = {}): string {
  const colors = resolveDiagramColors(options);
  const { font, transparent } = options;
  const lines = cleanLines(text);
  switch (detectDiagramType(text)) {
    case 'sequence':
      return renderSequenceSvg(layoutSequenceDiagram(parseSequenceDiagram(lines)), colors, font, transparent);
    case 'class':
      return renderClassSvg(layoutClassDiagram(parseClassDiagram(lines)), colors, font, transparent);
    case 'er':
      return renderErSvg(layoutErDiagram(parseErDiagram(lines)), colors, font, transparent);
    case 'flowchart':
      return renderFlowchartSvg(layoutFlowchart(parseMermaid(text), options), colors, font, transparent);
  }
}

/** Tells the kind by the first line. A state diagram is drawn as a flowchart. */
export function detectDiagramType(text: string): DiagramType {
  const [header = ''] = text.trim().split('\n', 1);
  switch (header.trim().toLowerCase()) {
    case 'sequencediagram':
      return 'sequence';
    case 'classdiagram':
      return 'class';
    case 'erdiagram':
      return 'er';
    default:
      return 'flowchart';
  }
}

export function resolveDiagramColors(options: MermaidRenderOptions): DiagramColors {
  const { bg, fg, line, accent, muted, surface, border } = options;
  return {
    bg: bg ?? DEFAULT_DIAGRAM_COLORS.bg,
    fg: fg ?? DEFAULT_DIAGRAM_COLORS.fg,
    line,
    accent,
    muted,
    surface,
    border,
  };
}
