/** The product's mark in one colour, for pages outside the app: a pearl in a speech bubble. */
export const ZENTROVE_SYMBOL_SVG = `<svg viewBox="0 0 1024 1024" fill="currentColor" role="img" aria-label="Zentrove symbol">
<path d="M92 352h100a320 320 0 0 0 320 320h16v240h-96A400 400 0 0 1 32 512V412a60 60 0 0 1 60-60z"/>
<path d="M832 352h100a60 60 0 0 1 60 60v440a60 60 0 0 1-60 60H512V672a320 320 0 0 0 320-320z"/>
<circle cx="512" cy="352" r="240"/>
</svg>`;

/** The web service that shows shared sessions, without a slash at its end. Empty where none is set. */
export const VIEWER_URL = (process.env.ZENTROVE_VIEWER_URL ?? '').replace(/\/+$/, '');
