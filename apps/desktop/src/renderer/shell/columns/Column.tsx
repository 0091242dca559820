import { cn } from '@zentrove/ui';
import { useAtom, type WritableAtom } from 'jotai';
import { useLayoutEffect, useState, type ReactNode } from 'react';
import { FocusArea } from '../../focus/FocusArea.tsx';
import { createLateComponent } from '../../kit/display/late-module.ts';
import { usePresence } from '../../kit/display/usePresence.ts';
import type { ColumnHandleProps } from './ColumnHandle.tsx';
import { COLUMN_GAP, EDGE_SPACING, LEAST_CHAT_WIDTH, LEAST_LIST_WIDTH } from './columns.ts';

/** Nobody sees it before the pointer is there. */
const ColumnHandle = createLateComponent(async () => (await import('./ColumnHandle.tsx')).ColumnHandle);

interface ColumnProps extends Pick<ColumnHandleProps, 'side' | 'label' | 'min' | 'max'> {
  isShown: boolean;
  /** There is no room beside the chats, so it lies over them, as wide as it wants to be. */
  isOverChat?: boolean;
  widthAtom: WritableAtom<number, [number], void>;
  /** The column goes with the focus in it. */
  onFocusLost: () => void;
  children: ReactNode;
}

/** In pixels: what a column over the chat leaves of it, so that a click there closes it. */
const UNCOVERED = 56;

/** The way of a spring with a stiffness of 600 that does not swing. */
const SPRING = '367ms linear(0, 0.264, 0.594, 0.801, 0.908, 0.96, 0.983, 0.993, 0.997, 1)';

/**
 * A column beside the chats. What stands in it keeps its width while the column comes and goes, so that nothing there moves.
 * While it is hidden, nothing there can be reached.
 */
export function Column({
  side,
  label,
  min,
  max,
  isShown,
  isOverChat = false,
  widthAtom,
  onFocusLost,
  children,
}: ColumnProps) {
  const [storedWidth, storeWidth] = useAtom(widthAtom);
  const [draggedWidth, setDraggedWidth] = useState<number>();
  const width = draggedWidth ?? storedWidth;
  // A width from a larger window leaves room for the chat in this one.
  const drawnWidth = isOverChat
    ? `min(${width}px, 100vw - ${UNCOVERED}px)`
    : `max(${LEAST_LIST_WIDTH}px, min(${width}px, 100vw - ${LEAST_CHAT_WIDTH}px))`;
  const { ref, presence } = usePresence(isShown);

  useLayoutEffect(() => {
    if (!isShown && ref.current?.contains(document.activeElement)) onFocusLost();
  }, [isShown, ref, onFocusLost]);

  const handle = isShown && !isOverChat && (
    <ColumnHandle
      side={side}
      label={label}
      min={min}
      max={max}
      width={width}
      getWidthAt={(x) => (side === 'left' ? x : window.innerWidth - x) - EDGE_SPACING}
      onResize={setDraggedWidth}
      onResizeEnd={(last) => {
        storeWidth(last);
        setDraggedWidth(undefined);
      }}
    />
  );

  return (
    <div
      // So marked, Escape closes it before it does anything in the chat.
      data-slot={isOverChat && isShown ? 'drawer-content' : undefined}
      className={isOverChat ? 'absolute inset-y-1.5 left-1.5 z-(--z-panel) flex' : 'relative flex shrink-0'}
    >
      {side === 'left' ? (
        // It stands before the column in the page, so that the Tab key does not meet it between the list and the chat.
        <FocusArea zoneId="sidebar" className="absolute inset-y-0 right-0 z-(--z-local) w-0">
          {handle}
        </FocusArea>
      ) : (
        <div className="absolute inset-y-0 left-0 z-(--z-local) w-0">{handle}</div>
      )}
      <div
        ref={ref}
        inert={!isShown}
        className={cn(
          'flex overflow-clip [overflow-clip-margin:4px]',
          side === 'right' && 'justify-end',
          isOverChat && 'rounded-xl bg-navigator shadow-strong',
        )}
        style={{
          width: isShown ? `calc(${drawnWidth} + ${COLUMN_GAP}px)` : 0,
          opacity: isShown ? 1 : 0,
          transition: draggedWidth === undefined ? `width ${SPRING}, opacity ${SPRING}` : undefined,
        }}
      >
        <div
          className={cn(
            'flex h-full shrink-0 flex-col',
            // In a low window it scrolls. The scrollbar of its list stands in the gap beside it.
            side === 'left' && 'box-content overflow-x-hidden overflow-y-auto pr-1 [scrollbar-width:none]',
          )}
          style={{ width: drawnWidth }}
        >
          {presence !== 'gone' && children}
        </div>
      </div>
    </div>
  );
}
