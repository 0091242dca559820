import './markdown.css';
import { Fragment, memo, type ReactNode } from 'react';
import { cn } from '../cn.ts';
import { useCollapsibleMarkdown } from './collapsible-markdown.tsx';
import { CollapsibleSection } from './collapsible-section.tsx';
import { drawMarkdown } from './draw-markdown.tsx';
import type { RenderMode } from './element-styles.ts';
import { PlainDiagramContext } from './fenced-code.tsx';
import type { MarkdownPiece } from './pieces.ts';
import { wrapHeadingSections, type Outline } from './sections.ts';
import { useMarkdownPieces } from './use-markdown-pieces.ts';
import { useOpenLink } from './use-open-link.ts';

export interface MarkdownProps {
  /** The markdown text. */
  children: string;
  mode?: RenderMode;
  /** The text is still arriving: what is finished of it is neither parsed nor drawn again. */
  isStreaming?: boolean;
  className?: string;
  /** Gets the target of a clicked link, unless it is a local file. Without it, the window opens links. */
  onUrlClick?: (url: string) => void;
  onFileClick?: (path: string) => void;
  /** Sections can be collapsed, in a `CollapsibleMarkdownProvider`. */
  collapsible?: boolean;
  /** The diagram that opens the text shows no button to expand it. */
  hideFirstMermaidExpand?: boolean;
}

/** Draws markdown that anybody may have written. */
export const Markdown = memo(function Markdown({
  children: text,
  mode = 'minimal',
  isStreaming = false,
  className,
  onUrlClick,
  onFileClick,
  collapsible = false,
  hideFirstMermaidExpand = true,
}: MarkdownProps) {
  const pieces = useMarkdownPieces(text, isStreaming);
  const openLink = useOpenLink({ onUrlClick, onFileClick });
  const collapseState = useCollapsibleMarkdown();
  // The ids of sections change while headings arrive.
  const collapse = isStreaming ? undefined : collapseState;

  const draw = (outline: Outline): ReactNode[] =>
    outline.map((item) => {
      if ('node' in item) return <Piece key={item.key} node={item.node} mode={mode} />;
      const { id, depth, heading, body } = item;
      const title = <Piece key={heading.key} node={heading.node} mode={mode} />;
      const key = `section-${heading.key}`;
      if (depth > MAX_COLLAPSIBLE_DEPTH) return <Fragment key={key}>{[title, ...draw(body)]}</Fragment>;
      return (
        <CollapsibleSection
          key={key}
          sectionId={id}
          isCollapsed={collapse?.collapsedSections.has(id) ?? false}
          onToggle={collapse?.toggleSection}
          heading={title}
          body={body.length > 0 && draw(body)}
        />
      );
    });

  return (
    <PlainDiagramContext value={hideFirstMermaidExpand ? findFirstDiagram(text) : undefined}>
      <div className={cn('markdown-content', className)} onClick={openLink} onAuxClick={openLink}>
        {draw(collapsible ? wrapHeadingSections(pieces) : pieces)}
      </div>
    </PlainDiagramContext>
  );
});

const MAX_COLLAPSIBLE_DEPTH = 4;

const Piece = memo(function Piece({ node, mode }: Pick<MarkdownPiece, 'node'> & { mode: RenderMode }) {
  return drawMarkdown(node, mode);
});

/** The code of the diagram with which a text begins, once all of it is there. */
function findFirstDiagram(text: string): string | undefined {
  return /^\s*```mermaid\n([^]*?)\n?```/.exec(text)?.[1];
}
