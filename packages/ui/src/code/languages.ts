const SHORT_NAMES: Record<string, string> = {
  js: 'javascript',
  ts: 'typescript',
  py: 'python',
  sh: 'bash',
  zsh: 'bash',
  yml: 'yaml',
  rb: 'ruby',
  rs: 'rust',
  kt: 'kotlin',
  'objective-c': 'objc',
};

/** The name under which the highlighter and the reader know a language. */
export function resolveLanguage(name: string): string {
  const lowerCased = name.toLowerCase();
  return Object.hasOwn(SHORT_NAMES, lowerCased) ? SHORT_NAMES[lowerCased]! : lowerCased;
}
