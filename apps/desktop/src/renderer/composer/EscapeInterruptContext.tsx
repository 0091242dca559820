import { createContext, use, useCallback, useEffect, useMemo, useRef, useState, type ReactNode } from 'react';

/** How long the hint stands, and how soon the second Escape has to follow the first. */
const ESC_TIMEOUT_MS = 2000;

interface EscapeInterrupt {
  /** The hint that a second Escape stops the agent. */
  showEscapeOverlay: boolean;
  /** True when this press was the second one, and the agent is to be stopped now. */
  handleEscapePress: () => boolean;
  dismissOverlay: () => void;
}

const EscapeInterruptContext = createContext<EscapeInterrupt | null>(null);

export function useEscapeInterrupt(): EscapeInterrupt {
  const context = use(EscapeInterruptContext);
  if (!context) throw new Error('useEscapeInterrupt must be used within an EscapeInterruptProvider');
  return context;
}

/** One press of Escape is easily made by mistake, so only two of them stop an agent. */
export function EscapeInterruptProvider({ children }: { children: ReactNode }) {
  const [showEscapeOverlay, setShowEscapeOverlay] = useState(false);
  const timer = useRef<number>(undefined);

  const dismissOverlay = useCallback(() => {
    clearTimeout(timer.current);
    setShowEscapeOverlay(false);
  }, []);
  useEffect(() => () => clearTimeout(timer.current), []);

  const value = useMemo(
    () => ({
      showEscapeOverlay,
      handleEscapePress() {
        if (showEscapeOverlay) {
          dismissOverlay();
          return true;
        }
        setShowEscapeOverlay(true);
        clearTimeout(timer.current);
        timer.current = window.setTimeout(() => setShowEscapeOverlay(false), ESC_TIMEOUT_MS);
        return false;
      },
      dismissOverlay,
    }),
    [showEscapeOverlay, dismissOverlay],
  );
  return <EscapeInterruptContext value={value}>{children}</EscapeInterruptContext>;
}
