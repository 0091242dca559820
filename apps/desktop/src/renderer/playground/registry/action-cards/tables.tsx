import {
  alignColumn,
  cn,
  formatDatatableCell,
  SpreadsheetGrid,
  type DatatableColumn as TableColumnDef,
} from '@zentrove/ui';
import { ArrowDown, ArrowUp, ArrowUpDown, Search, Sheet, Table } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { Button } from '../../../kit/buttons/button.tsx';
import { Input } from '../../../kit/forms/input.tsx';
import {
  DataTable,
  type Column,
  type ColumnDef,
  type TableInstance,
} from '../../../kit/tables/data-table.tsx';
import { field } from '../props.ts';
import { cardEntry } from './card-entry.tsx';
import { SampleCard } from './card-parts.tsx';

type Row = Record<string, unknown>;

export const dataTable = cardEntry({
  id: 'action-card-datatable',
  name: 'Data Table',
  description: 'Sortable & filterable table with typed columns (click headers to sort, use search to filter)',
  component: DataTableCardSample,
  props: [field('title', 'Table title', 'Results', 'Sales by Region')],
  variants: [
    {
      name: 'Sales Data',
      description: 'Revenue table with typed columns',
      props: {
        title: 'Sales by Region, Q4 2025',
        columns: [
          { key: 'region', label: 'Region', type: 'text' },
          { key: 'revenue', label: 'Revenue', type: 'currency' },
          { key: 'growth', label: 'YoY Growth', type: 'percent' },
          { key: 'customers', label: 'Customers', type: 'number' },
          { key: 'onTarget', label: 'On Target', type: 'boolean' },
        ],
        rows: [
          { region: 'North America', revenue: 4_200_000, growth: 0.152, customers: 342, onTarget: true },
          { region: 'Europe', revenue: 2_800_000, growth: 0.083, customers: 256, onTarget: true },
          { region: 'Asia Pacific', revenue: 1_900_000, growth: 0.241, customers: 187, onTarget: true },
          { region: 'Latin America', revenue: 620_000, growth: -0.045, customers: 74, onTarget: false },
          { region: 'Middle East', revenue: 410_000, growth: 0.127, customers: 51, onTarget: false },
          { region: 'Africa', revenue: 180_000, growth: 0.67, customers: 23, onTarget: false },
        ],
      },
    },
    {
      name: 'API Keys',
      description: 'Configuration table with badge status',
      props: {
        title: 'API Keys',
        columns: [
          { key: 'name', label: 'Name', type: 'text' },
          { key: 'prefix', label: 'Key Prefix', type: 'text' },
          { key: 'created', label: 'Created', type: 'date' },
          { key: 'status', label: 'Status', type: 'badge' },
        ],
        rows: [
          { name: 'Production', prefix: 'pk_...8f2a', created: 'Jan 15, 2026', status: 'Active' },
          { name: 'Staging', prefix: 'pk_...c41d', created: 'Jan 12, 2026', status: 'Active' },
          { name: 'Development', prefix: 'pk_...09be', created: 'Dec 3, 2025', status: 'Active' },
          { name: 'Old tests', prefix: 'pk_...77a0', created: 'Aug 20, 2025', status: 'Revoked' },
        ],
      },
    },
  ],
  mockData: () => ({
    columns: [
      { key: 'name', label: 'Name' },
      { key: 'value', label: 'Value' },
    ],
    rows: [{ name: 'Foo', value: 'Bar' }],
  }),
});

function DataTableCardSample(props: { title: string; columns: TableColumnDef[]; rows: Row[] }) {
  const [filter, setFilter] = useState('');
  const [table, setTable] = useState<TableInstance<Row>>();
  const [count, setCount] = useState(props.rows.length);
  // Only the table knows which rows it has found, and it is drawn after the tag.
  useEffect(() => {
    if (table) setCount(table.getFilteredRowModel().rows.length);
  }, [table, filter, props.rows]);
  const columns = useMemo(() => props.columns.map(defineColumn), [props.columns]);
  return (
    <SampleCard
      icon={<Table />}
      title={props.title}
      tag={count === 1 ? '1 row' : `${count} rows`}
      actions={{ Copy: 'Copy', 'Export CSV': 'Export CSV', 'Open Fullscreen': 'Fullscreen' }}
    >
      <div className="relative">
        <Search
          aria-hidden
          className="pointer-events-none absolute inset-y-0 left-2.5 my-auto size-3.5 text-muted-foreground"
        />
        <Input
          value={filter}
          onChange={(event) => setFilter(event.target.value)}
          placeholder="Filter rows..."
          aria-label="Filter rows"
          className="pl-8 text-[13px] focus:border-accent focus:outline-accent"
        />
      </div>
      <DataTable
        columns={columns}
        data={props.rows}
        globalFilter={filter}
        emptyContent="No matching rows"
        onTableReady={setTable}
        className="wrap-normal"
      />
    </SampleCard>
  );
}

const ALIGNMENTS = { left: 'text-left', center: 'text-center', right: 'text-right' };

function defineColumn(definition: TableColumnDef): ColumnDef<Row> {
  const { key, label, type } = definition;
  const alignment = ALIGNMENTS[alignColumn(definition)];
  return {
    id: key,
    accessorFn: (row) => row[key],
    header: ({ column }) => <SortButton column={column} label={label} alignment={alignment} />,
    cell: ({ getValue }) => (
      <div className={cn(alignment, 'tabular-nums')}>{formatDatatableCell(getValue(), type)}</div>
    ),
  };
}

function SortButton({ column, label, alignment }: { column: Column<Row>; label: string; alignment: string }) {
  const direction = column.getIsSorted();
  const Mark = direction === 'asc' ? ArrowUp : direction === 'desc' ? ArrowDown : ArrowUpDown;
  return (
    <Button
      variant="ghost"
      onClick={() => column.toggleSorting(direction === 'asc')}
      className="w-full gap-1 pr-1 pl-2.5 text-[12px] text-muted-foreground -outline-offset-2 hover:text-foreground"
    >
      <span className={cn('flex-1', alignment)}>{label}</span>
      <Mark aria-hidden className={cn('size-3', direction ? 'opacity-60' : 'opacity-20')} />
    </Button>
  );
}

export const spreadsheet = cardEntry({
  id: 'action-card-spreadsheet',
  name: 'Spreadsheet',
  description: 'Excel-style grid with column letters, row numbers, and formatted cells',
  component: SpreadsheetCardSample,
  props: [
    field('filename', 'Filename', 'data.xlsx', 'Q1_Revenue.xlsx'),
    field('sheetName', 'Sheet name', 'Sheet1', 'Summary'),
  ],
  variants: [
    {
      name: 'Revenue Sheet',
      description: 'Financial spreadsheet with formulas',
      props: {
        filename: 'Q1_Revenue.xlsx',
        sheetName: 'Summary',
        columns: [
          { key: 'region', label: 'Region', type: 'text' },
          { key: 'revenue', label: 'Q1 Revenue', type: 'currency' },
          { key: 'cost', label: 'Q1 Cost', type: 'currency' },
          { key: 'margin', label: 'Margin', type: 'percent' },
          { key: 'headcount', label: 'HC', type: 'number' },
        ],
        rows: [
          { region: 'North', revenue: 1_200_000, cost: 840_000, margin: 0.3, headcount: 45 },
          { region: 'South', revenue: 850_000, cost: 595_000, margin: 0.3, headcount: 32 },
          { region: 'East', revenue: 650_000, cost: 487_500, margin: 0.25, headcount: 28 },
          { region: 'West', revenue: 380_000, cost: 266_000, margin: 0.3, headcount: 15 },
          { region: 'Total', revenue: 3_080_000, cost: 2_188_500, margin: 0.289, headcount: 120 },
        ],
      },
    },
    {
      name: 'Employee Directory',
      description: 'Text-heavy spreadsheet',
      props: {
        filename: 'Team_Directory.xlsx',
        sheetName: 'Engineering',
        columns: [
          { key: 'name', label: 'Name', type: 'text' },
          { key: 'role', label: 'Role', type: 'text' },
          { key: 'level', label: 'Level', type: 'text' },
          { key: 'salary', label: 'Salary', type: 'currency' },
          { key: 'startDate', label: 'Start Date', type: 'text' },
        ],
        rows: [
          { name: 'Mia Hartmann', role: 'Manager', level: 'M2', salary: 165_000, startDate: 'Mar 2021' },
          { name: 'Jonas Berg', role: 'Engineer', level: 'L5', salary: 148_000, startDate: 'Aug 2022' },
          { name: 'Ada Lindqvist', role: 'Designer', level: 'L4', salary: 132_000, startDate: 'Jan 2023' },
          { name: 'Tom Keller', role: 'Engineer', level: 'L3', salary: 118_000, startDate: 'Oct 2024' },
        ],
      },
    },
  ],
  mockData: () => ({
    columns: [
      { key: 'a', label: 'Name' },
      { key: 'b', label: 'Value' },
    ],
    rows: [{ a: 'Test', b: '123' }],
  }),
});

function SpreadsheetCardSample(props: {
  filename: string;
  sheetName: string;
  columns: TableColumnDef[];
  rows: Row[];
}) {
  const { columns, rows } = props;
  return (
    <SampleCard
      icon={<Sheet />}
      title={props.filename}
      tag={props.sheetName}
      brandColor={{ light: '#217346', dark: '#5BB381' }}
      actions={{ Copy: 'Copy', 'Export XLSX': 'Export XLSX', 'Open in App': 'Open' }}
    >
      <div className="overflow-hidden rounded-md border">
        <SpreadsheetGrid label={props.sheetName} table={{ columns, rows }} />
      </div>
    </SampleCard>
  );
}
