import { getModelContextWindow } from '@zentrove/core/models/models';
import type { ContextStatus } from '../free-form/free-form-props.ts';

/** The agent sums the conversation up by itself when this share of the model's window is full. */
const COMPACTION_SHARE = 0.775;
/** In percent of that. */
const OFFER_AT = 80;

export interface ContextUsage {
  /** Unknown for a model whose window nobody knows. It never says 100. */
  percent?: number;
  /** The user should have the conversation summed up. */
  isCompactionOffered: boolean;
  isCompacting: boolean;
  label: string;
  detail: string;
}

/** Says how full the model's window is. Undefined before the first answer. */
export function getContextUsage(
  { inputTokens = 0, contextWindow, isCompacting = false }: ContextStatus,
  model: string,
): ContextUsage | undefined {
  if (!(inputTokens > 0)) return undefined;
  const used = formatTokenCount(inputTokens);
  const threshold = Math.round((contextWindow || getModelContextWindow(model) || 0) * COMPACTION_SHARE);
  if (threshold === 0) {
    return { isCompacting, isCompactionOffered: false, label: used, detail: `${used} tokens used` };
  }
  const percent = Math.min(99, Math.round((inputTokens / threshold) * 100));
  return {
    percent,
    isCompacting,
    isCompactionOffered: percent >= OFFER_AT && !isCompacting,
    label: `${percent}%`,
    detail: `${used} / ${formatTokenCount(threshold)} tokens`,
  };
}

export function formatTokenCount(count: number): string {
  if (count >= 1_000_000) return `${withOneDecimal(count / 1_000_000)}M`;
  if (count >= 10_000) return `${Math.round(count / 1000)}k`;
  return count >= 1000 ? `${withOneDecimal(count / 1000)}k` : String(Math.round(count));
}

/** `toFixed` alone would round 1.15 down, which no computer can write exactly. */
function withOneDecimal(value: number): string {
  return (Math.round(Number((value * 10).toFixed(6))) / 10).toFixed(1);
}
