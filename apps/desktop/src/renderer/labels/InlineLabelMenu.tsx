import { cn } from '@zentrove/ui';
import { Check, Plus } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { LabelIcon } from '../kit/icons/LabelIcon.tsx';
import type { SessionStatus, SessionStatusId } from '../statuses/session-status.tsx';
import { StatusContent } from '../statuses/StatusContent.tsx';
import { filterItems, filterSessionStatuses, type LabelMenuItem } from './label-search.ts';

interface InlineLabelMenuProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  items: LabelMenuItem[];
  onSelect: (labelId: string) => void;
  /** Called with the typed text, where no name matches it. */
  onAddLabel?: (name: string) => void;
  filter?: string;
  /** Of the caret, in the window. */
  position: { x: number; y: number };
  className?: string;
  states?: SessionStatus[];
  activeStateId?: SessionStatusId;
  onSelectState?: (statusId: SessionStatusId) => void;
}

interface Row {
  key: string;
  name: string;
  content: ReactNode;
  isCurrent?: boolean;
  choose: () => void;
}

const WIDEST = 260;
const GAP = 8;
const NONE: never[] = [];

/** Offers statuses and labels above the caret, which stays in the message: the keys come from there. */
export function InlineLabelMenu({ open, filter = '', states = NONE, ...props }: InlineLabelMenuProps) {
  if (!open) return null;
  const { items, activeStateId, onSelect, onSelectState, onAddLabel, ...menu } = props;
  const statusRows = filterSessionStatuses(states, filter).map((state) => ({
    key: `status:${state.id}`,
    name: state.label,
    content: <StatusContent status={state} />,
    isCurrent: state.id === activeStateId,
    choose: () => onSelectState?.(state.id),
  }));
  const labelRows = filterItems(items, filter).map((item) => ({
    key: `label:${item.id}`,
    name: `${item.parentPath ?? ''}${item.label}`,
    content: <LabelContent item={item} />,
    choose: () => onSelect(item.id),
  }));
  const sections: Section[] = [
    { title: 'States', rows: statusRows },
    { title: 'Labels', rows: labelRows },
  ].filter(({ rows }) => rows.length > 0);
  if (sections.length === 0) {
    if (!onAddLabel) return null;
    sections.push({ title: 'Labels', rows: [createAddRow(() => onAddLabel(filter))] });
  }
  // The best match is what the user means after each letter.
  return <OpenMenu key={filter} {...menu} sections={sections} />;
}

function createAddRow(choose: () => void): Row {
  const content = (
    <>
      <Plus aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      Add New Label
    </>
  );
  return { key: 'add', name: 'Add New Label', content, choose };
}

interface Section {
  title: string;
  rows: Row[];
}

type OpenMenuProps = Pick<InlineLabelMenuProps, 'onOpenChange' | 'position' | 'className'> & {
  sections: Section[];
};

function OpenMenu({ sections, onOpenChange, position, className }: OpenMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  const [marked, setMarked] = useState(0);
  const rows = sections.flatMap((section) => section.rows);
  const markedRow = rows[Math.min(marked, rows.length - 1)]!;
  const choose = (row: Row) => {
    row.choose();
    onOpenChange(false);
  };

  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    // An input method uses the same keys.
    if (event.isComposing) return;
    const move = (step: number) => setMarked((rows.indexOf(markedRow) + step + rows.length) % rows.length);
    const actions: Record<string, () => void> = {
      ArrowDown: () => move(1),
      ArrowUp: () => move(-1),
      Enter: () => choose(markedRow),
      Tab: () => choose(markedRow),
      Escape: () => onOpenChange(false),
    };
    const act = actions[event.key];
    if (!act) return;
    event.preventDefault();
    act();
  });
  const handlePress = useEffectEvent(({ target }: PointerEvent) => {
    if (!(target instanceof Node && menu.current?.contains(target))) onOpenChange(false);
  });
  useEffect(() => {
    document.addEventListener('keydown', handleKey);
    document.addEventListener('pointerdown', handlePress);
    return () => {
      document.removeEventListener('keydown', handleKey);
      document.removeEventListener('pointerdown', handlePress);
    };
  }, []);
  useEffect(() => {
    menu.current?.querySelector('[data-selected="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [marked]);

  const [x, y] = [Math.round(position.x), Math.round(position.y)];
  return createPortal(
    <div
      ref={menu}
      data-slot="popover-content"
      className={cn(
        'popover-styled fixed z-(--z-dropdown) flex min-w-50 flex-col overflow-hidden text-sm',
        className,
      )}
      style={{
        left: `max(${GAP}px, min(${x - 10}px, 100vw - ${WIDEST + GAP}px))`,
        bottom: window.innerHeight - y + GAP,
        maxWidth: WIDEST,
        maxHeight: `min(15rem, ${y - 2 * GAP}px)`,
      }}
      // The caret stays where it is.
      onMouseDown={(event) => event.preventDefault()}
    >
      <div
        role="listbox"
        aria-label="States and labels"
        // The arrow keys scroll it from the message, and Tab chooses before it could come here.
        tabIndex={0}
        className="overflow-y-auto overscroll-contain p-1"
      >
        {sections.map(({ title, rows: sectionRows }, index) => (
          <div key={title} role="group" aria-label={title}>
            {index > 0 && <div className="-mx-1 my-1 h-px bg-border" />}
            {sections.length > 1 && (
              <div
                aria-hidden
                className="px-2 pt-1.5 pb-1 text-[11px] font-medium tracking-wide text-muted-foreground uppercase"
              >
                {title}
              </div>
            )}
            {sectionRows.map((row) => (
              <MenuRow
                key={row.key}
                row={row}
                isMarked={row === markedRow}
                onMark={() => setMarked(rows.indexOf(row))}
                onChoose={() => choose(row)}
              />
            ))}
          </div>
        ))}
      </div>
      {/* The focus is in the message, so nobody else reads this out. */}
      <span role="status" className="sr-only">
        {markedRow.name}
      </span>
    </div>,
    document.body,
  );
}

interface MenuRowProps {
  row: Row;
  isMarked: boolean;
  onMark: () => void;
  onChoose: () => void;
}

function MenuRow({ row: { content, isCurrent }, isMarked, onMark, onChoose }: MenuRowProps) {
  return (
    <div
      role="option"
      aria-selected={isMarked}
      data-selected={isMarked}
      className={cn(
        'flex h-7 cursor-default items-center gap-2 rounded-[4px] px-2 select-none',
        isCurrent && 'bg-foreground/3',
        isMarked && 'bg-foreground/8',
      )}
      // Not on entering: a list that scrolls under a resting pointer says nothing.
      onPointerMove={() => !isMarked && onMark()}
      onClick={onChoose}
    >
      {content}
      {isCurrent && <Check aria-hidden className="ml-auto size-3.5 shrink-0 text-muted-foreground" />}
    </div>
  );
}

function LabelContent({ item: { config, parentPath, label } }: { item: LabelMenuItem }) {
  return (
    <>
      <span className="flex size-4 shrink-0 items-center justify-center">
        <LabelIcon label={config} size="lg" />
      </span>
      <span className="flex min-w-0">
        {/* What stands above the label gives way to its own name. */}
        <span className="overflow-hidden text-ellipsis whitespace-pre text-muted-foreground">
          {parentPath}
        </span>
        <span className={cn('truncate', parentPath && 'max-w-[70%] shrink-0')}>{label}</span>
      </span>
    </>
  );
}
