/**
 * Styles for the renderer. The colours of changed lines say nothing to a screen reader, which is told in words, and nothing
 * with a contrast theme, which shows what is transparent otherwise.
 */
export const DIFF_SIGNS = `
  [data-line][data-line-type^='change-']::before {
    position: absolute;
    left: 0;
    width: 1ch;
    color: transparent;
    user-select: none;
  }
  [data-line][data-line-type='change-deletion']::before { content: '-' / 'Removed: ' }
  [data-line][data-line-type='change-addition']::before { content: '+' / 'Added: ' }
`;
