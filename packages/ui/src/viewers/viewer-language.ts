const EXTENSIONS: Record<string, string> = {
  typescript: 'ts tsx',
  javascript: 'js jsx',
  json: 'json',
  markdown: 'md',
  python: 'py',
  ruby: 'rb',
  rust: 'rs',
  go: 'go',
  java: 'java',
  kotlin: 'kt',
  swift: 'swift',
  css: 'css',
  scss: 'scss',
  less: 'less',
  html: 'html',
  xml: 'xml',
  yaml: 'yaml yml',
  shell: 'sh bash',
  sql: 'sql',
  graphql: 'graphql',
  dockerfile: 'dockerfile',
  toml: 'toml',
  c: 'c h',
  cpp: 'cpp hpp',
};

/** The language that the highlighter uses for files with an extension. */
export const VIEWER_LANGUAGE_MAP: ReadonlyMap<string, string> = new Map(
  Object.entries(EXTENSIONS).flatMap(([language, extensions]) =>
    extensions.split(' ').map((extension) => [extension, language] as const),
  ),
);

export function findViewerLanguage(filePath = ''): string {
  const extension = filePath.slice(filePath.lastIndexOf('.') + 1).toLowerCase();
  return (filePath.includes('.') && VIEWER_LANGUAGE_MAP.get(extension)) || 'text';
}
