/** So that a text neither ends the link around it nor becomes anything but text. */
export function escapeMarkdown(text: string): string {
  return text.replaceAll(/[\\`*_~[\]()<>$|]|&(?=#?\w+;)/g, '\\$&');
}
