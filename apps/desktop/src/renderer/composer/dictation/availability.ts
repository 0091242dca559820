interface DictationAvailabilityInput {
  /** The composer stands in a popover. */
  compactMode: boolean;
  hasSession: boolean;
  isSessionsNavigationAllowed: boolean;
  isActivePane: boolean;
}

interface DictationAvailability {
  controlsEnabled: boolean;
  shortcutEnabled: boolean;
}

/** Of several conversations side by side, each can be dictated to by its button, and only the active one by the shortcut. */
export function getDictationAvailability({
  compactMode,
  hasSession,
  isSessionsNavigationAllowed,
  isActivePane,
}: DictationAvailabilityInput): DictationAvailability {
  const controlsEnabled = (compactMode || hasSession) && isSessionsNavigationAllowed;
  return { controlsEnabled, shortcutEnabled: controlsEnabled && (compactMode || isActivePane) };
}
