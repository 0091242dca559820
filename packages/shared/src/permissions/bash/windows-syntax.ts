const CMD_BUILTIN =
  /^(?:if\s+(?:not\s+)?exist|for\s+\/[a-z]|set\s+\w+=|copy\s|move\s|ren(?:ame)?\s|del\s|erase\s|rd\s|rmdir\s|md\s|assoc\s|ftype\s)\b/i;

/** Tells whether a text is meant for the Windows command interpreter. */
export function looksLikeCmdBuiltin(command: string): boolean {
  return CMD_BUILTIN.test(command);
}

const SINGLE_QUOTED = /'[^']*'?/y;
const DOUBLE_QUOTED = /"(?:\\[^"]|[^"\\])*\\?"?/y;
const DRIVE_PATH = /[a-z]:\\[^\s|&;()<>]*/iy;

/**
 * Writes the paths of a Windows command so that bash syntax does not take their backslashes for escapes: within double
 * quotes only those before a backslash and before the closing quote, which `"C:\Program Files\"` ends with.
 */
export function normalizeWindowsPathsForBashParser(command: string): string {
  let result = '';
  for (let position = 0; position < command.length;) {
    const take = (expression: RegExp) => {
      expression.lastIndex = position;
      return expression.exec(command)?.[0];
    };
    const quoted = take(DOUBLE_QUOTED);
    const path = take(DRIVE_PATH);
    const found = quoted ?? path ?? take(SINGLE_QUOTED) ?? command.charAt(position);
    position += found.length;
    if (quoted !== undefined) result += found.replace(/\\([^])/g, slashBeforeQuote);
    else result += path === undefined ? found : found.replaceAll('\\', '/');
  }
  return result;
}

function slashBeforeQuote(pair: string, next: string): string {
  if (next === '\\') return '//';
  return next === '"' ? '/"' : pair;
}
