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

const CODE_EXTENSIONS = new Set(
  (
    'ts tsx js jsx mjs cjs py rs go java rb swift kt c cpp h hpp cs css scss less html vue svelte ' +
    'json yaml yml toml xml sh bash zsh fish md mdx sql graphql proto'
  ).split(' '),
);

/** Whether a file is shown as code. Its badge looks the same before and after the message is sent. */
export function isCodeFile(name: string): boolean {
  return CODE_EXTENSIONS.has(name.slice(name.lastIndexOf('.') + 1).toLowerCase());
}
