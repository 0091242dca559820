import { cn } from '@zentrove/ui';
import {
  Bot,
  ChevronRight,
  FilePen,
  FilePlus,
  FileText,
  Globe,
  Search,
  Terminal,
  Wrench,
  X,
  type LucideIcon,
} from 'lucide-react';
import { useState } from 'react';
import type { Message } from '#contract';
import { Spinner } from '../kit/display/spinner.tsx';
import { summarizeToolCall } from './tool-call.ts';

const ICONS: Record<string, LucideIcon> = {
  Bash: Terminal,
  Read: FileText,
  Write: FilePlus,
  Edit: FilePen,
  MultiEdit: FilePen,
  NotebookEdit: FilePen,
  Glob: Search,
  Grep: Search,
  WebFetch: Globe,
  WebSearch: Globe,
  Task: Bot,
};

/** One tool call: a line that says what is done, and opens to show what went in and what came out. */
export function ToolActivity({ message }: { message: Message }) {
  const { toolInput = {}, toolResult, isError, parentToolUseId } = message;
  const [isOpen, setIsOpen] = useState(false);
  const { name, purpose } = summarizeToolCall(message);

  return (
    <div data-tool className={cn('mt-3 text-sm [[data-tool]+&]:mt-0', parentToolUseId && 'pl-6')}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="group -mx-2 flex h-8 w-[calc(100%+1rem)] items-center gap-2 rounded-lg px-2 text-left text-muted-foreground hover:bg-foreground/5"
      >
        <StatusIcon message={message} />
        <span className="shrink-0 font-medium text-foreground">{name}</span>
        <span className="min-w-0 truncate">{purpose}</span>
        <ChevronRight
          aria-hidden
          className={cn(
            'ml-auto size-4 shrink-0 opacity-0 transition group-hover:opacity-100 group-focus-visible:opacity-100',
            isOpen && 'rotate-90 opacity-100',
          )}
        />
      </button>
      {isOpen && (
        <dl className="mt-1 mb-3 ml-6 rounded-lg bg-foreground/5 px-3 py-2.5 transition-opacity starting:opacity-0">
          {Object.entries(toolInput).map(([field, value]) => (
            <Detail key={field} label={field}>
              {typeof value === 'string' ? value : JSON.stringify(value, null, 2)}
            </Detail>
          ))}
          {toolResult !== undefined && (
            <Detail label={isError ? 'Error' : 'Result'}>{toolResult || 'No output'}</Detail>
          )}
        </dl>
      )}
    </div>
  );
}

function StatusIcon({ message: { toolName = '', toolStatus, isError } }: { message: Message }) {
  if (toolStatus === 'executing') {
    return (
      <span role="img" aria-label="Running" className="grid size-4 shrink-0 place-items-center text-accent">
        <Spinner className="size-3.5" />
      </span>
    );
  }
  if (isError) return <X role="img" aria-label="Failed" className="size-4 shrink-0 text-destructive" />;
  const Icon = ICONS[toolName] ?? Wrench;
  return <Icon aria-hidden className="size-4 shrink-0" />;
}

function Detail({ label, children }: { label: string; children: string }) {
  return (
    <div className="not-first:mt-3">
      <dt className="text-xs text-muted-foreground">{label}</dt>
      <dd className="mt-0.5 max-h-72 overflow-y-auto font-mono text-xs wrap-anywhere whitespace-pre-wrap">
        {children}
      </dd>
    </div>
  );
}
