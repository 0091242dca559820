import { useState } from 'react';

/** A text in a field, beside the one that is kept. What the user leaves as it was must not be written anew. */
export function useEditedText(keptText: string) {
  const [state, setState] = useState({ given: keptText, kept: keptText, text: keptText });
  if (state.given !== keptText) setState({ given: keptText, kept: keptText, text: keptText });
  return {
    text: state.text,
    isChanged: state.text.trim() !== state.kept.trim(),
    change: (text: string) => setState((latest) => ({ ...latest, text })),
    /** The text is handed on, and counts as kept from then on. */
    keep: (text: string) => setState((latest) => ({ ...latest, kept: text, text })),
  };
}
