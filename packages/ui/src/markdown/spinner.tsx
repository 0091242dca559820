import './spinner.css';
import { cn } from '../cn.ts';

/** A small loading indicator, as high as the text around it. */
export function Spinner({ className }: { className?: string }) {
  return (
    <span role="status" aria-label="Loading" className={cn('spinner', className)}>
      {Array.from({ length: 9 }, (_, cube) => (
        <span key={cube} className="spinner-cube" />
      ))}
    </span>
  );
}
