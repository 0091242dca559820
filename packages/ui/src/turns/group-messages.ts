import type { Message } from '@zentrove/core/messages/message';
import { assembleTurn, type TurnParts } from './assemble-turn.ts';
import type { AssistantTurn, Turn } from './turn.ts';

/**
 * Gives the turns of a transcript. A turn stays the same object as long as the messages in it and the user's message
 * that asked for it do, so that what has been drawn need not be drawn again.
 */
export function groupMessagesByTurn(messages: readonly Message[]): Turn[] {
  const turns: Turn[] = [];
  let request: Message | undefined;
  let open: Message[] = [];

  const close = (ending: TurnParts['ending']) => {
    if (open.length === 0) return;
    turns.push(recallTurn({ messages: open, request, ending }));
    open = [];
    request = undefined;
  };

  for (const message of messages.toSorted((one, other) => one.timestamp - other.timestamp)) {
    switch (message.role) {
      case 'user':
      case 'auth-request':
      case 'error':
      case 'warning':
        close('complete');
        turns.push(toSingleTurn(message));
        if (message.role === 'user') request = message;
        break;
      case 'info':
        if (message.statusType === 'compaction_complete') {
          if (open.length > 0) open.push(message);
          break;
        }
        // The host tells with such a message that the user has stopped the agent.
        close('interrupted');
        turns.push(toSingleTurn(message));
        break;
      case 'plan':
        open.push(message);
        close('complete');
        break;
      case 'status':
      case 'tool':
        open.push(message);
        break;
      case 'assistant':
        open.push(message);
        if (!message.isIntermediate && !message.isPending && !message.isStreaming) close('complete');
        break;
      default:
    }
  }
  close('open');
  return turns;
}

/** By the message that opened the turn. */
const assembled = new WeakMap<Message, { parts: TurnParts; turn: AssistantTurn }>();

function recallTurn(parts: TurnParts): AssistantTurn {
  const opening = parts.messages[0]!;
  const known = assembled.get(opening);
  if (known && areSameParts(known.parts, parts)) return known.turn;
  const turn = assembleTurn(parts);
  assembled.set(opening, { parts, turn });
  return turn;
}

function areSameParts(known: TurnParts, parts: TurnParts): boolean {
  return (
    known.ending === parts.ending &&
    known.request === parts.request &&
    known.messages.length === parts.messages.length &&
    known.messages.every((message, index) => message === parts.messages[index])
  );
}

type SingleTurn = Exclude<Turn, AssistantTurn>;
const singleTurns = new WeakMap<Message, SingleTurn>();

function toSingleTurn(message: Message): SingleTurn {
  const { role, timestamp } = message;
  const type = role === 'user' || role === 'auth-request' ? role : 'system';
  const turn = singleTurns.get(message) ?? { type, message, timestamp };
  singleTurns.set(message, turn);
  return turn;
}
