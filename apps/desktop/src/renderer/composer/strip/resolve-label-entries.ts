import type { LabelConfig } from '@zentrove/core/labels/label-config';
import { parseLabelEntry } from '@zentrove/core/labels/label-entries';
import { flattenLabels } from '@zentrove/core/labels/label-tree';

/** An entry of a session whose label the workspace has. */
export interface ResolvedLabelEntry {
  config: LabelConfig;
  /** As it is stored. */
  rawValue?: string;
  /** Its place among the session's entries, those of unknown labels included. */
  index: number;
}

export function resolveLabelEntries(sessionLabels: string[], labels: LabelConfig[]): ResolvedLabelEntry[] {
  const known = new Map(flattenLabels(labels).map((label) => [label.id, label]));
  return sessionLabels.flatMap((entry, index) => {
    const { id, rawValue } = parseLabelEntry(entry);
    const config = known.get(id);
    return config ? [{ config, rawValue, index }] : [];
  });
}
