import { ChevronRight } from 'lucide-react';
import { useMemo } from 'react';
import { cn } from '../cn.ts';
import type { Group } from './arrange-rows.ts';
import type { ArrangedTable } from './arranged-table.ts';
import { alignColumn, formatDatatableCell } from './cell-content.tsx';
import { isNumeric, readCell, type DatatableColumn, type Row } from './cell-values.ts';
import { LongTable } from './long-table.tsx';
import { SortIcon } from './sort-icon.tsx';
import { toggleCollapsed, toggleSort } from './table-view.ts';

interface DataTableProps {
  label: string;
  table: ArrangedTable;
  isFullscreen?: boolean;
}

type Line = { row: Row } | { group: Group };

/** Draws a table whose headers sort it, and whose groups open and close. */
export function DataTable({ label, table, isFullscreen }: DataTableProps) {
  const { columns, rows, groups, view, setView } = table;
  const lines = useMemo(() => listLines(rows, groups, view.collapsed), [rows, groups, view.collapsed]);
  const widestLines = useMemo(() => table.widestRows.map((row) => ({ row })), [table.widestRows]);
  if (columns.length === 0) return null;

  const groupColumn = columns.find(({ key }) => key === view.group?.key);
  const groupName = groupColumn?.label || view.group?.key;
  return (
    <LongTable
      label={label}
      isFullscreen={isFullscreen}
      head={[
        columns.map((column, index) => (
          <HeaderCell
            key={index}
            column={column}
            direction={view.sort?.key === column.key ? view.sort.direction : undefined}
            onToggle={() => setView((view) => toggleSort(view, column.key))}
          />
        )),
      ]}
      lines={lines}
      widestLines={widestLines}
      drawCells={(line) =>
        'row' in line ? (
          <DataCells columns={columns} row={line.row} />
        ) : (
          <GroupCell
            name={`${groupName}: ${line.group.label}`}
            rowCount={line.group.rows.length}
            columnCount={columns.length}
            isOpen={!view.collapsed.has(line.group.label)}
            onToggle={() => setView((view) => toggleCollapsed(view, line.group.label))}
          />
        )
      }
      emptyCell={
        !groups && (
          <td colSpan={columns.length} className="px-3.5 py-6 text-center text-muted-foreground">
            No rows
          </td>
        )
      }
    />
  );
}

function listLines(rows: Row[], groups: Group[] | undefined, collapsed: ReadonlySet<string>): Line[] {
  if (!groups) return rows.map((row) => ({ row }));
  return groups.flatMap((group) => [
    { group },
    ...(collapsed.has(group.label) ? [] : group.rows.map((row) => ({ row }))),
  ]);
}

const ALIGNMENTS = { left: 'text-left', center: 'text-center', right: 'text-right' };

function HeaderCell({
  column,
  direction,
  onToggle,
}: {
  column: DatatableColumn;
  direction?: 'asc' | 'desc';
  onToggle: () => void;
}) {
  const alignment = alignColumn(column);
  return (
    <th
      scope="col"
      aria-sort={direction && (direction === 'asc' ? 'ascending' : 'descending')}
      className="h-[32px] border-b bg-foreground/2 p-0 font-medium text-muted-foreground"
    >
      <button
        type="button"
        onClick={onToggle}
        className={cn(
          'flex size-full items-center gap-1.5 px-3.5 -outline-offset-2 transition-colors hover:text-foreground',
          alignment === 'center' && 'justify-center',
          // The label ends where the numbers do.
          alignment === 'right' && 'flex-row-reverse',
          direction && 'text-foreground',
        )}
      >
        {column.label}
        <SortIcon direction={direction} />
      </button>
    </th>
  );
}

function DataCells({ columns, row }: { columns: DatatableColumn[]; row: Row }) {
  return columns.map((column, index) => (
    <td
      key={index}
      className={cn(
        'h-[32px] border-b border-foreground/5 px-3.5 py-0 group-last/row:border-b-0 group-hover/row:bg-foreground/2',
        ALIGNMENTS[alignColumn(column)],
        isNumeric(column.type) && 'tabular-nums',
      )}
    >
      {formatDatatableCell(readCell(row, column.key), column.type)}
    </td>
  ));
}

function GroupCell({
  name,
  rowCount,
  columnCount,
  isOpen,
  onToggle,
}: {
  name: string;
  rowCount: number;
  columnCount: number;
  isOpen: boolean;
  onToggle: () => void;
}) {
  return (
    <th scope="rowgroup" colSpan={columnCount} className="h-[32px] border-b bg-foreground/3 p-0 text-left">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className="flex size-full items-center -outline-offset-2"
      >
        <span className="sticky left-0 flex items-center gap-1.5 px-3 font-medium">
          <ChevronRight
            aria-hidden
            className={cn('size-3.5 text-muted-foreground transition-transform', isOpen && 'rotate-90')}
          />
          {name}
          <span className="font-normal text-muted-foreground">({rowCount.toLocaleString()})</span>
        </span>
      </button>
    </th>
  );
}
