import { createContext, use, useEffect, useMemo, useRef, useState, type ReactNode } from 'react';

/** How long the hint stands, and how soon the second Escape has to follow the first. */
const ESC_TIMEOUT_MS = 2000;

interface EscapeInterruptState {
  /** The session in which Escape was pressed once. A press in another one is a first press again. */
  pressedIn: string | null;
  /** True when this press was the second one. */
  press: (sessionId: string) => boolean;
  dismissOverlay: () => void;
}

interface EscapeInterrupt {
  /** The hint that a second Escape stops the agent of this session. */
  showEscapeOverlay: boolean;
  /** True when this press was the second one, and the agent is to be stopped now. */
  handleEscapePress: () => boolean;
  dismissOverlay: () => void;
}

/** Outside a window of the app nobody presses it, and a composer can stand there all the same. */
const EscapeInterruptContext = createContext<EscapeInterruptState>({
  pressedIn: null,
  press: () => false,
  dismissOverlay: () => {},
});

export function useEscapeInterrupt(sessionId = ''): EscapeInterrupt {
  const { pressedIn, press, dismissOverlay } = use(EscapeInterruptContext);
  return {
    showEscapeOverlay: pressedIn === sessionId,
    handleEscapePress: () => press(sessionId),
    dismissOverlay,
  };
}

/** One press of Escape is easily made by mistake, so only two of them stop an agent. */
export function EscapeInterruptProvider({ children }: { children: ReactNode }) {
  const [pressedIn, setPressedIn] = useState<string | null>(null);
  const latest = useRef({ pressedIn, timer: 0 });
  useEffect(() => () => clearTimeout(latest.current.timer), []);

  const [actions] = useState(() => {
    function show(sessionId: string | null): void {
      clearTimeout(latest.current.timer);
      const timer = sessionId === null ? 0 : window.setTimeout(() => show(null), ESC_TIMEOUT_MS);
      latest.current = { pressedIn: sessionId, timer };
      setPressedIn(sessionId);
    }
    return {
      press(sessionId: string): boolean {
        const isSecond = latest.current.pressedIn === sessionId;
        show(isSecond ? null : sessionId);
        return isSecond;
      },
      dismissOverlay: () => show(null),
    };
  });

  const value = useMemo(() => ({ pressedIn, ...actions }), [pressedIn, actions]);
  return <EscapeInterruptContext value={value}>{children}</EscapeInterruptContext>;
}
