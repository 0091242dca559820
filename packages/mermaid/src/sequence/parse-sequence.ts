import { normalizeBrTags } from '../drawing/formatted-text.ts';

export interface SequenceActor {
  id: string;
  /** May hold line breaks. */
  label: string;
  /** A box, or the figure of a person. */
  type: 'participant' | 'actor';
}

export interface SequenceMessage {
  kind: 'message';
  from: string;
  to: string;
  label: string;
  lineStyle: 'solid' | 'dashed';
  arrowHead: 'filled' | 'open';
  /** Whether the receiver begins to work. */
  activate: boolean;
  /** Whether the sender has done its work. */
  deactivate: boolean;
}

export interface SequenceNote {
  kind: 'note';
  actorIds: string[];
  text: string;
  position: 'left' | 'right' | 'over';
}

const BLOCK_TYPES = ['loop', 'alt', 'opt', 'par', 'critical', 'break', 'rect'] as const;

export type BlockType = (typeof BLOCK_TYPES)[number];

/** What happens from top to bottom. Each block that opens is closed again. */
export type SequenceStep =
  | SequenceMessage
  | SequenceNote
  | { kind: 'open'; type: BlockType; label: string }
  | { kind: 'section'; label: string }
  | { kind: 'close' };

export interface SequenceDiagram {
  /** In the order in which they are first named. */
  actors: SequenceActor[];
  steps: SequenceStep[];
}

const ACTOR = /^(participant|actor)\s+(\S+)(?:\s+as\s+(.+))?$/;
const NOTE = /^note\s+(left of|right of|over)\s+([^:]+):\s*(.*)$/i;
const OPEN = RegExp(`^(${BLOCK_TYPES.join('|')})(?:\\s+(.*))?$`);
const SECTION = /^(?:else|and)(?:\s+(.*))?$/;
/** No arrow stands in the name of a receiver, so that `web-xyz->>DB: x` comes from "web-xyz". */
const MESSAGE = /^(\S+?)\s*(--?(?:>>?|\)|x))\s*(?![^\s:]*-[>)])([+-]?)([^\s:]+)\s*:\s*(.+)$/;

/** Reads the lines of a sequence diagram, its header first, and leaves out what it cannot read. */
export function parseSequenceDiagram(lines: string[]): SequenceDiagram {
  const actors = new Map<string, SequenceActor>();
  const steps: SequenceStep[] = [];
  /** For each open block its opening and its sections. */
  const openBlocks: SequenceStep[][] = [];

  // The first mention of an actor fixes how it looks.
  const addActor = (id: string, label = id, type: SequenceActor['type'] = 'participant') => {
    if (!actors.has(id)) actors.set(id, { id, label: readLabel(label), type });
  };

  for (const line of lines.slice(1)) {
    const [, type, id, label] = ACTOR.exec(line) ?? [];
    if (id) {
      addActor(id, label, type === 'actor' ? type : 'participant');
      continue;
    }
    const step = readStep(line, openBlocks.length > 0);
    if (!step) continue;
    steps.push(step);
    if (step.kind === 'open') openBlocks.push([step]);
    if (step.kind === 'section') openBlocks.at(-1)?.push(step);
    if (step.kind === 'close') openBlocks.pop();
    if (step.kind === 'note') for (const id of step.actorIds) addActor(id);
    if (step.kind === 'message') for (const id of [step.from, step.to]) addActor(id);
  }
  const unclosed = new Set(openBlocks.flat());
  return { actors: [...actors.values()], steps: steps.filter((step) => !unclosed.has(step)) };
}

function readStep(line: string, isInBlock: boolean): SequenceStep | undefined {
  const [, place, ids, text = ''] = NOTE.exec(line) ?? [];
  if (place && ids) {
    const position = place.toLowerCase().startsWith('left') ? 'left' : 'right';
    return {
      kind: 'note',
      actorIds: ids.split(',').map((id) => id.trim()),
      text: readLabel(text),
      position: /^over$/i.test(place) ? 'over' : position,
    };
  }
  const [, word, title = ''] = OPEN.exec(line) ?? [];
  const type = BLOCK_TYPES.find((known) => known === word);
  if (type) return { kind: 'open', type, label: readLabel(title) };
  const section = isInBlock && SECTION.exec(line);
  if (section) return { kind: 'section', label: readLabel(section[1] ?? '') };
  if (isInBlock && line === 'end') return { kind: 'close' };
  return readMessage(line);
}

function readMessage(line: string): SequenceMessage | undefined {
  const [, from, arrow = '', change, to, label] = MESSAGE.exec(line) ?? [];
  if (!from || !to || !label) return undefined;
  return {
    kind: 'message',
    from,
    to,
    label: readLabel(label),
    lineStyle: arrow.startsWith('--') ? 'dashed' : 'solid',
    arrowHead: /x|>>/.test(arrow) ? 'filled' : 'open',
    activate: change === '+',
    deactivate: change === '-',
  };
}

function readLabel(text: string): string {
  return normalizeBrTags(text.trim());
}
