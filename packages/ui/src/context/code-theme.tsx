import { createContext, use, type ReactNode } from 'react';

const CodeThemeContext = createContext<string | null | undefined>(undefined);

/** Names the theme of the syntax highlighter that goes with the window's theme. */
export function ShikiThemeProvider({
  shikiTheme,
  children,
}: {
  shikiTheme?: string | null;
  children: ReactNode;
}) {
  return <CodeThemeContext value={shikiTheme}>{children}</CodeThemeContext>;
}

/** Without a name, code follows the light or dark page. */
export function useCodeTheme(): string | undefined {
  return use(CodeThemeContext) ?? undefined;
}
