import { Check } from 'lucide-react';
import { cn } from '../cn.ts';
import { SimpleDropdown, SimpleDropdownItem } from '../primitives/simple-dropdown.tsx';
import { ZOOM_PRESETS } from './diagram-view.ts';

interface ZoomPresetMenuProps {
  zoomPercent: number;
  activePreset?: number;
  onZoomToFit: () => void;
  onZoomToPreset: (percent: number) => void;
  /** Of the button. */
  className?: string;
}

export function ZoomPresetMenu({
  zoomPercent,
  activePreset,
  onZoomToFit,
  onZoomToPreset,
  className,
}: ZoomPresetMenuProps) {
  return (
    <SimpleDropdown
      trigger={
        <button type="button" title="Zoom presets" className={cn('tabular-nums', className)}>
          {zoomPercent}%
        </button>
      }
    >
      <SimpleDropdownItem onClick={onZoomToFit}>Zoom to Fit</SimpleDropdownItem>
      <div role="separator" className="-mx-1 my-1 h-px bg-foreground/5" />
      {ZOOM_PRESETS.map((percent) => (
        <SimpleDropdownItem
          key={percent}
          onClick={() => onZoomToPreset(percent)}
          className={cn('justify-between tabular-nums', percent === activePreset && 'font-medium')}
        >
          {percent}%{percent === activePreset && <Check aria-hidden className="size-3.5" />}
        </SimpleDropdownItem>
      ))}
    </SimpleDropdown>
  );
}
