const CMD_BUILTIN =
  /^(?:if\s+(?:not\s+)?exist|for\s+\/[a-z]|set\s+\w+=|copy\s|move\s|ren(?:ame)?\s|del\s|erase\s|rd\s|rmdir\s|md\s|assoc\s|ftype\s)\b/i;

/** Tells whether a text is meant for the Windows command interpreter. */
export function looksLikeCmdBuiltin(command: string): boolean {
  return CMD_BUILTIN.test(command);
}
