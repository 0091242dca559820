import { findLabelById } from '@zentrove/core/labels/label-tree';
import { useState } from 'react';
import type { ActiveOptionBadgesProps } from './ActiveOptionBadges.tsx';

type Labels = Pick<ActiveOptionBadgesProps, 'sessionLabels' | 'labels' | 'onLabelsChange'>;

/** Lets the composer give the session a label. One that can have a value asks for it in the strip of badges. */
export function useAddedLabel({ sessionLabels = [], labels = [], onLabelsChange }: Labels) {
  const [autoOpenLabelId, setAutoOpenLabelId] = useState<string | null>(null);
  return {
    onLabelAdd(labelId: string): void {
      if (!onLabelsChange || sessionLabels.includes(labelId)) return;
      onLabelsChange([...sessionLabels, labelId]);
      if (findLabelById(labels, labelId)?.valueType) setAutoOpenLabelId(labelId);
    },
    badges: { autoOpenLabelId, onAutoOpenConsumed: () => setAutoOpenLabelId(null) },
  };
}
