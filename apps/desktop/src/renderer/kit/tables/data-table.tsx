import { createLateModule } from '../display/late-module.ts';
import type { DataTableProps, RowData } from './table-types.ts';

export type { Column, ColumnDef, DataTableProps, Row, RowData, TableInstance } from './table-types.ts';

const useTableView = createLateModule(() => import('./data-table-view.tsx'));

/** A table that can be sorted, searched, cut into pages and unfolded. The first one loads what it takes. */
export function DataTable<Data extends RowData>(props: DataTableProps<Data>) {
  const view = useTableView();
  if (!view) return <div aria-busy className={props.className} />;
  return <view.DataTableView {...props} />;
}
