import { ChartColumn } from 'lucide-react';
import { choice, field } from '../props.ts';
import { cardEntry } from './card-entry.tsx';
import { SampleCard } from './card-parts.tsx';

interface ChartDatum {
  label: string;
  value: number;
}

export const chart = cardEntry({
  id: 'action-card-chart',
  name: 'Chart',
  description: 'Data visualization with bar/column charts',
  component: ChartCardSample,
  props: [
    field('title', 'Chart title', 'Revenue', 'Revenue by Region'),
    { ...choice('chartType', 'bar', 'column'), description: 'Chart type' },
  ],
  variants: [
    {
      name: 'Horizontal Bar',
      description: 'Revenue bars',
      props: {
        title: 'Revenue by Region',
        chartType: 'bar',
        data: [
          { label: 'North', value: 1200 },
          { label: 'South', value: 850 },
          { label: 'East', value: 650 },
          { label: 'West', value: 340 },
        ],
      },
    },
    {
      name: 'Vertical Column',
      description: 'Monthly data',
      props: {
        title: 'Monthly Active Users',
        chartType: 'column',
        data: [
          { label: 'Sep', value: 12_400 },
          { label: 'Oct', value: 13_100 },
          { label: 'Nov', value: 14_800 },
          { label: 'Dec', value: 14_200 },
          { label: 'Jan', value: 17_200 },
        ],
      },
    },
  ],
  mockData: () => ({
    data: [
      { label: 'A', value: 100 },
      { label: 'B', value: 200 },
    ],
  }),
});

function ChartCardSample(props: { title: string; chartType: string; data: ChartDatum[] }) {
  const highest = Math.max(...props.data.map(({ value }) => value));
  const bars = props.data.map((datum) => ({
    ...datum,
    share: highest > 0 ? Math.max(0, datum.value / highest) : 0,
  }));
  return (
    <SampleCard
      icon={<ChartColumn />}
      title={props.title}
      tag={props.chartType}
      actions={{ 'Copy Image': 'Copy image', 'Export SVG': 'Export SVG', 'Edit Data': 'Edit data' }}
    >
      {props.chartType === 'bar' ? <Bars bars={bars} /> : <Columns bars={bars} />}
    </SampleCard>
  );
}

interface Bar extends ChartDatum {
  /** Of the highest value. */
  share: number;
}

function Bars({ bars }: { bars: Bar[] }) {
  return (
    <div className="space-y-2 text-muted-foreground">
      {bars.map(({ label, value, share }) => (
        <div key={label} className="flex items-center gap-3">
          <span className="w-20 shrink-0 truncate" title={label}>
            {label}
          </span>
          <span className="h-6 flex-1 overflow-hidden rounded bg-foreground/5">
            <span
              className="block h-full rounded bg-accent/70 transition-[width]"
              style={{ width: `${share * 100}%` }}
            />
          </span>
          <span className="w-12 shrink-0 text-right tabular-nums">{value.toLocaleString()}</span>
        </div>
      ))}
    </div>
  );
}

function Columns({ bars }: { bars: Bar[] }) {
  return (
    <div className="flex h-40 gap-3 pt-4 text-center text-[11px] text-muted-foreground">
      {bars.map(({ label, value, share }) => (
        <div key={label} className="flex min-w-0 flex-1 flex-col">
          <span className="transition-[flex-grow]" style={{ flexGrow: 1 - share }} />
          <span className="tabular-nums">{value.toLocaleString()}</span>
          <span className="my-1 rounded-t bg-accent/70 transition-[flex-grow]" style={{ flexGrow: share }} />
          <span className="truncate" title={label}>
            {label}
          </span>
        </div>
      ))}
    </div>
  );
}
