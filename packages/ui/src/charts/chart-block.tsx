import { ChartLine } from 'lucide-react';
import { useMemo, useState } from 'react';
import { FullscreenButton } from '../block-frame/fullscreen-button.tsx';
import { TableFrame } from '../block-frame/table-frame.tsx';
import { CodeBlock } from '../code/code-block.tsx';
import { MarkdownBlockErrorBoundary } from '../fences/block-error-boundary.tsx';
import type { FencedBlockProps } from '../fences/fenced-blocks.ts';
import { PreviewOverlay } from '../overlays/preview-overlay.tsx';
import { useAccentHue } from './chart-colors.ts';
import { readChartSpec, type ChartSpec } from './chart-spec.ts';
import { ChartView } from './chart-view.tsx';

/** Draws data as a chart. */
export function MarkdownChartBlock({ code, className }: FencedBlockProps) {
  const spec = useMemo(() => readChartSpec(code), [code]);
  const plain = <CodeBlock code={code} language="json" className={className} />;
  if (!spec) return plain;
  return (
    <MarkdownBlockErrorBoundary
      key={code}
      warning="[MarkdownChartBlock] Render failed, falling back to CodeBlock:"
      fallback={plain}
    >
      <Chart spec={spec} className={className} />
    </MarkdownBlockErrorBoundary>
  );
}

function Chart({ spec, className }: { spec: ChartSpec; className?: string }) {
  const accentHue = useAccentHue();
  const [isFullscreen, setIsFullscreen] = useState(false);
  const { title, type, data } = spec;
  return (
    <>
      <TableFrame
        title={title}
        className={className}
        actions={<FullscreenButton onClick={() => setIsFullscreen(true)} />}
      >
        <div className="px-3 pb-2">
          <ChartView spec={spec} height={280} accentHue={accentHue} />
        </div>
      </TableFrame>
      <PreviewOverlay
        isOpen={isFullscreen}
        onClose={() => setIsFullscreen(false)}
        typeBadge={{ icon: ChartLine, label: 'Chart', variant: 'blue' }}
        title={title}
        subtitle={`${type} · ${data.length} points`}
      >
        <div className="px-6">
          <div className="mx-auto max-w-[1100px] rounded-[16px] bg-background p-4 shadow-strong">
            <ChartView spec={spec} height={500} accentHue={accentHue} />
          </div>
        </div>
      </PreviewOverlay>
    </>
  );
}
