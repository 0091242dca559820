import type { LabelConfig } from '@zentrove/core/labels/label-config';
import { extractLabelId, formatLabelEntry, parseLabelEntry } from '@zentrove/core/labels/label-entries';
import { flattenLabels } from '@zentrove/core/labels/label-tree';
import { cn } from '@zentrove/ui';
import { useMemo, useState } from 'react';
import { LabelBadge } from './LabelBadge.tsx';
import { LabelValuePopover } from './LabelValuePopover.tsx';

interface LabelBadgeRowProps {
  /** The session's entries, as in "priority::3". */
  sessionLabels: string[];
  /** What the workspace offers. */
  labels: LabelConfig[];
  /** Gets all entries. */
  onLabelsChange: (sessionLabels: string[]) => void;
  className?: string;
}

/** The labels of a session, each of which can be changed and taken off. */
export function LabelBadgeRow({ sessionLabels, labels, onLabelsChange, className }: LabelBadgeRowProps) {
  const [openKey, setOpenKey] = useState<string | null>(null);
  const labelsById = useMemo(
    () => new Map(flattenLabels(labels).map((label) => [label.id, label])),
    [labels],
  );
  const keys = listLabelKeys(sessionLabels);
  if (openKey !== null && !keys.includes(openKey)) setOpenKey(null);
  if (sessionLabels.length === 0) return null;
  return (
    <div className={cn('flex flex-wrap gap-1.5', className)}>
      {sessionLabels.map((entry, index) => {
        const { id, rawValue } = parseLabelEntry(entry);
        // One that the workspace has deleted can still be taken off.
        const label = labelsById.get(id) ?? { id, name: id };
        const key = keys[index]!;
        return (
          <LabelValuePopover
            key={key}
            label={label}
            value={rawValue}
            onValueChange={(value) => onLabelsChange(sessionLabels.with(index, formatLabelEntry(id, value)))}
            onRemove={() => onLabelsChange(sessionLabels.toSpliced(index, 1))}
            open={openKey === key}
            onOpenChange={(open) =>
              // The one that closes may not be the one that is open by then.
              setOpenKey((current) => (open ? key : current === key ? null : current))
            }
          >
            <LabelBadge label={label} value={rawValue} isActive={openKey === key} />
          </LabelValuePopover>
        );
      })}
    </div>
  );
}

/**
 * Tells the entries apart by their labels. By their places, a value that the user types would go to the next label when an
 * agent takes one off meanwhile.
 */
export function listLabelKeys(sessionLabels: string[]): string[] {
  const ids = sessionLabels.map(extractLabelId);
  return ids.map((id, index) => `${id}-${ids.slice(0, index).filter((earlier) => earlier === id).length}`);
}
