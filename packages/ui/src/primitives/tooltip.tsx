import { Slot } from 'radix-ui';
import {
  createContext,
  use,
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type ComponentProps,
  type CSSProperties,
  type ReactNode,
} from 'react';
import { createPortal } from 'react-dom';
import { cn } from '../cn.ts';
import { placeBeside, type Side } from './place-beside.ts';
import { TooltipDelayContext } from './tooltip-provider.tsx';

export { TooltipProvider } from './tooltip-provider.tsx';

interface TooltipState {
  id: string;
  /** What the tooltip explains, while it is open. */
  anchor: HTMLElement | null;
  open: (anchor: HTMLElement, delay?: number) => void;
  close: () => void;
}

const TooltipContext = createContext<TooltipState | null>(null);

function useTooltip(): TooltipState {
  const state = use(TooltipContext);
  if (!state) throw new Error('A part of a tooltip must be used within a Tooltip');
  return state;
}

/** Explains a control on which the pointer rests or the keyboard stands. Nearly every button has one, so it is small. */
export function Tooltip({ children }: { children: ReactNode }) {
  const id = useId();
  const delay = use(TooltipDelayContext);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const timer = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const state = useMemo(
    () => ({
      id,
      anchor,
      open(element: HTMLElement, wait = delay) {
        clearTimeout(timer.current);
        timer.current = window.setTimeout(() => element.isConnected && setAnchor(element), wait);
      },
      close() {
        clearTimeout(timer.current);
        setAnchor(null);
      },
    }),
    [id, anchor, delay],
  );
  return <TooltipContext value={state}>{children}</TooltipContext>;
}

export function TooltipTrigger({ asChild, ...rest }: ComponentProps<'button'> & { asChild?: boolean }) {
  const { id, anchor, open, close } = useTooltip();
  const Element = asChild ? Slot.Root : 'button';
  return (
    <Element
      {...(anchor && { 'aria-describedby': id })}
      onPointerEnter={({ pointerType, currentTarget }) => {
        if (pointerType !== 'touch') open(currentTarget);
      }}
      onPointerLeave={close}
      onPointerDown={close}
      onClick={close}
      onFocus={({ currentTarget }) => {
        if (currentTarget.matches(':focus-visible')) open(currentTarget, 0);
      }}
      onBlur={close}
      {...rest}
    />
  );
}

interface TooltipContentProps extends ComponentProps<'div'> {
  side?: Side;
}

export function TooltipContent(props: TooltipContentProps) {
  const { anchor } = useTooltip();
  return anchor && createPortal(<OpenTooltip anchor={anchor} {...props} />, document.body);
}

function OpenTooltip({
  anchor,
  side = 'top',
  className,
  ...rest
}: TooltipContentProps & { anchor: HTMLElement }) {
  const { id, close } = useTooltip();
  const ref = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<CSSProperties>({ top: 0, left: 0 });

  // A control may be drawn anew as another element.
  useLayoutEffect(() => {
    if (!anchor.isConnected) close();
  });
  useLayoutEffect(() => {
    const { offsetWidth: width, offsetHeight: height } = ref.current!;
    setPlace(placeBeside(anchor.getBoundingClientRect(), { width, height }, side));
  }, [anchor, side, rest.children]);
  useEffect(() => {
    const closeAtEscape = ({ key }: KeyboardEvent) => key === 'Escape' && close();
    const closeWithAnchor = ({ target }: Event) =>
      target instanceof Node && target.contains(anchor) && close();
    window.addEventListener('keydown', closeAtEscape, true);
    window.addEventListener('scroll', closeWithAnchor, true);
    return () => {
      window.removeEventListener('keydown', closeAtEscape, true);
      window.removeEventListener('scroll', closeWithAnchor, true);
    };
  }, [anchor, close]);

  return (
    <div
      ref={ref}
      id={id}
      role="tooltip"
      data-slot="tooltip-content"
      style={place}
      className={cn(
        // Dark in every theme, so that it stands out from what it lies on.
        'dark pointer-events-auto fixed z-(--z-tooltip) rounded-[8px] border border-foreground/10 bg-background/80 px-2.5 py-1.5 text-xs text-foreground',
        'shadow-[0_4px_12px_rgba(0,0,0,0.15)] backdrop-blur-xl backdrop-saturate-150 select-none',
        'max-h-[calc(100vh-1rem)] w-max max-w-[min(24rem,calc(100vw-1rem))] overflow-hidden wrap-anywhere',
        'animate-in duration-100 fade-in-0',
        className,
      )}
      {...rest}
    />
  );
}
