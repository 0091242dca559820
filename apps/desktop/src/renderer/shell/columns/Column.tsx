import { useAtom, type WritableAtom } from 'jotai';
import { useLayoutEffect, useState, type ReactNode } from 'react';
import { FocusArea } from '../../focus/FocusArea.tsx';
import { usePresence } from '../../kit/display/usePresence.ts';
import { ColumnHandle, type ColumnHandleProps } from './ColumnHandle.tsx';
import { COLUMN_GAP, EDGE_SPACING } from './columns.ts';

interface ColumnProps extends Pick<ColumnHandleProps, 'side' | 'label' | 'min' | 'max'> {
  isShown: boolean;
  widthAtom: WritableAtom<number, [number], void>;
  /** The column goes with the focus in it. */
  onFocusLost: () => void;
  children: ReactNode;
}

/** The way of a spring with a stiffness of 600 that does not swing. */
const SPRING = '367ms linear(0, 0.264, 0.594, 0.801, 0.908, 0.96, 0.983, 0.993, 0.997, 1)';

/**
 * A column beside the chats. What stands in it keeps its width while the column comes and goes, so that nothing there moves.
 * While it is hidden, nothing there can be reached.
 */
export function Column({ side, label, min, max, isShown, widthAtom, onFocusLost, children }: ColumnProps) {
  const [storedWidth, storeWidth] = useAtom(widthAtom);
  const [draggedWidth, setDraggedWidth] = useState<number>();
  const width = draggedWidth ?? storedWidth;
  // A width from a larger window leaves room for the chat in this one.
  const drawnWidth = `min(${width}px, 100vw - 320px)`;
  const { ref, presence } = usePresence(isShown);

  useLayoutEffect(() => {
    if (!isShown && ref.current?.contains(document.activeElement)) onFocusLost();
  }, [isShown, ref, onFocusLost]);

  const handle = isShown && (
    <ColumnHandle
      {...{ side, label, min, max, width }}
      getWidthAt={(x) => (side === 'left' ? x : window.innerWidth - x) - EDGE_SPACING}
      onResize={setDraggedWidth}
      onResizeEnd={(last) => {
        storeWidth(last);
        setDraggedWidth(undefined);
      }}
    />
  );

  return (
    <div className="relative flex shrink-0">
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
        className={`flex overflow-clip [overflow-clip-margin:4px] ${side === 'right' ? 'justify-end' : ''}`}
        style={{
          width: isShown ? `calc(${drawnWidth} + ${COLUMN_GAP}px)` : 0,
          opacity: isShown ? 1 : 0,
          transition: draggedWidth === undefined ? `width ${SPRING}, opacity ${SPRING}` : undefined,
        }}
      >
        <div className="flex h-full shrink-0 flex-col" style={{ width: drawnWidth }}>
          {presence !== 'gone' && children}
        </div>
      </div>
    </div>
  );
}
