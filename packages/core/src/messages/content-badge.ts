/** An inline badge that stands for a span of a user message's text. */
export interface ContentBadge {
  type: 'source' | 'skill' | 'file' | 'folder' | 'context' | 'command';
  label: string;
  /** The text that the badge stands for. */
  rawText: string;
  iconDataUrl?: string;
  filePath?: string;
  /** Where the span begins and ends in the message, in UTF-16 units. */
  start: number;
  end: number;
  collapsedLabel?: string;
}
