import { memo } from 'react';
import type { Message } from '#contract';
import { ErrorMessage } from './ErrorMessage.tsx';
import { ToolActivity } from './ToolActivity.tsx';

/** All that was said and done in a session, in order. */
export const Transcript = memo(function Transcript({ messages }: { messages: Message[] }) {
  return (
    <div className="text-base *:first:mt-0">
      {messages.map((message) => (
        <Entry key={message.id} message={message} />
      ))}
    </div>
  );
});

const Entry = memo(function Entry({ message }: { message: Message }) {
  switch (message.role) {
    case 'user':
      return (
        <article
          aria-label="You"
          className="mt-8 ml-auto w-fit max-w-[85%] rounded-2xl bg-foreground/5 px-4 py-2 wrap-anywhere whitespace-pre-wrap"
        >
          {message.content}
        </article>
      );
    case 'assistant':
      return <AssistantText message={message} />;
    case 'tool':
      return <ToolActivity message={message} />;
    case 'error':
      return <ErrorMessage message={message} />;
    case 'info':
      return <p className="mt-4 text-sm text-muted-foreground">{message.content}</p>;
    default:
      return null;
  }
});

function AssistantText({ message }: { message: Message }) {
  const text = message.content.trim();
  if (!text) return null;
  return (
    // Busy until it is complete, so that a screen reader reads it once and not with every word that arrives.
    <article
      aria-label="Agent"
      aria-busy={message.isStreaming}
      className="mt-5 wrap-anywhere whitespace-pre-wrap [[data-tool]+&]:mt-3"
    >
      {text}
    </article>
  );
}
