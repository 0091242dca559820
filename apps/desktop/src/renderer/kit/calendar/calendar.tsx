import type { DayPickerProps } from 'react-day-picker';
import { createLateModule } from '../display/late-module.ts';

const useMonthGrid = createLateModule(() => import('./month-grid.tsx'));

/** Picks a date, several or a range. The first one loads what it takes, and keeps the place meanwhile. */
export function Calendar(props: DayPickerProps) {
  const grid = useMonthGrid();
  if (!grid) return <div aria-busy className="h-74 w-full" />;
  return <grid.MonthGrid {...props} />;
}
