import { useState } from 'react';
import { FullscreenButton } from '../block-frame/fullscreen-button.tsx';
import { TableFrame } from '../block-frame/table-frame.tsx';
import type { FencedBlockProps } from '../fences/fenced-blocks.ts';
import { useArrangedTable } from './arranged-table.ts';
import { DataTableOverlay, TableCard } from './data-table-overlay.tsx';
import { DataTable } from './data-table.tsx';
import { TableBlock } from './table-block.tsx';
import type { Table, TableContent } from './table-content.ts';
import { TableControls } from './table-controls.tsx';
import { TableExportMenu } from './table-export-menu.tsx';
import { isArranged } from './table-view.ts';

/** Draws a table that the reader sorts, groups and exports. */
export function MarkdownDatatableBlock({ code, className }: FencedBlockProps) {
  return (
    <TableBlock
      code={code}
      className={className}
      name="MarkdownDatatableBlock"
      kind="datatable"
      getTitle={getTitle}
    >
      {(table) => <Datatable table={table} className={className} />}
    </TableBlock>
  );
}

const getTitle = ({ title }: TableContent) => title || 'Data Table';

function Datatable({ table, className }: { table: Table; className?: string }) {
  const [isFullscreen, setIsFullscreen] = useState(false);
  const arranged = useArrangedTable(table);
  const { columns, rows } = table;
  const title = getTitle(table);
  return (
    <>
      <TableFrame
        title={title}
        className={className}
        actions={
          <>
            <TableControls table={arranged} />
            <FullscreenButton
              isAlwaysShown={isArranged(arranged.view)}
              onClick={() => setIsFullscreen(true)}
            />
          </>
        }
      >
        <DataTable label={title} table={arranged} />
      </TableFrame>
      <DataTableOverlay
        isOpen={isFullscreen}
        onClose={() => setIsFullscreen(false)}
        title={title}
        subtitle={`${rows.length} ${rows.length === 1 ? 'row' : 'rows'}`}
        headerActions={
          <>
            <TableControls table={arranged} isFullscreen />
            <TableExportMenu columns={columns} rows={rows} filename={title} />
          </>
        }
      >
        <TableCard>
          <DataTable label={title} table={arranged} isFullscreen />
        </TableCard>
      </DataTableOverlay>
    </>
  );
}
