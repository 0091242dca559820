import type * as engine from '@tanstack/react-table';
import type { ReactNode } from 'react';
import type { features } from './table-features.ts';

// Only types: whoever describes a table does not load what draws it.

type Features = typeof features;

export type RowData = engine.RowData;
export type ColumnDef<Data extends RowData, Value = unknown> = engine.ColumnDef<Features, Data, Value>;
export type Column<Data extends RowData, Value = unknown> = engine.Column<Features, Data, Value>;
export type Row<Data extends RowData> = engine.Row<Features, Data>;
export type TableInstance<Data extends RowData> = engine.Table<Features, Data>;

export interface DataTableProps<Data extends RowData> {
  columns: ColumnDef<Data>[];
  data: Data[];
  /** Shows only rows in which some column has this text. */
  globalFilter?: string;
  /** The column that `filterValue` is looked for in. */
  filterColumn?: string;
  filterValue?: string;
  className?: string;
  /** Stands in place of the rows where there are none. */
  emptyContent?: ReactNode;
  /** Hands out the table, for callers that change it from outside. */
  onTableReady?: (table: TableInstance<Data>) => void;
  noBorder?: boolean;
  /** Leaves out the box that scrolls sideways, so that the head sticks to the caller's own. */
  noWrapper?: boolean;
  pagination?: boolean;
  /** Counts when the table is first shown. */
  pageSize?: number;
  /** Makes the rows a tree. A cell opens and closes its row. */
  getSubRows?: (row: Data) => Data[] | undefined;
  /** Counts when the table is first shown. */
  defaultExpanded?: boolean;
}
