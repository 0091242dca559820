import { ArrowUp, Square } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState, type KeyboardEvent, type RefObject } from 'react';
import { Button } from '../kit/buttons/button.tsx';

interface FreeFormInputProps {
  /** Whose message this is. What the window puts into that session's composer appears here. */
  sessionId?: string;
  isProcessing: boolean;
  /** The text to start with; from then on the composer keeps its own. */
  inputValue?: string;
  onInputChange?: (text: string) => void;
  onSubmit: (text: string) => void;
  onStop: () => void;
  inputRef?: RefObject<HTMLTextAreaElement | null>;
  autoFocus?: boolean;
}

/** The composer. What is typed stays in here, so that a keystroke draws nothing else. */
export function FreeFormInput({
  sessionId,
  isProcessing,
  inputValue = '',
  onInputChange,
  onSubmit,
  onStop,
  inputRef,
  autoFocus,
}: FreeFormInputProps) {
  const [text, setText] = useState(inputValue);
  const ownRef = useRef<HTMLTextAreaElement>(null);
  const textareaRef = inputRef ?? ownRef;

  useLayoutEffect(() => {
    // A draft is carried on at its end.
    const field = textareaRef.current;
    field?.setSelectionRange(field.value.length, field.value.length);
  }, [textareaRef]);

  const changeText = (next: string) => {
    setText(next);
    onInputChange?.(next);
  };
  useInsertedText(sessionId, changeText);
  const submit = () => {
    if (isProcessing || !text.trim()) return;
    onSubmit(text.trim());
    changeText('');
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    // During composition, Enter takes the word that the input method offers.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    submit();
  };
  /** The button changes its meaning once it is pressed, so the caret goes back to the text. */
  const thenFocusText = (act: () => void) => () => {
    act();
    textareaRef.current?.focus();
  };

  return (
    <div className="relative flex shrink-0 items-end gap-2 rounded-2xl bg-input p-2 pl-4 shadow-minimal outline-ring has-[>textarea:focus-visible]:outline-1">
      <textarea
        ref={textareaRef}
        aria-label="Message"
        placeholder="What would you like to work on?"
        rows={1}
        autoFocus={autoFocus}
        value={text}
        onChange={(event) => changeText(event.target.value)}
        onKeyDown={handleKeyDown}
        className="field-sizing-content max-h-[40vh] min-w-0 flex-1 resize-none py-1 text-base wrap-anywhere outline-none placeholder:text-muted-foreground"
      />
      {isProcessing ? (
        <Button size="icon" aria-label="Stop" title="Stop" onClick={thenFocusText(onStop)}>
          <Square aria-hidden className="size-3! fill-current" />
        </Button>
      ) : (
        <Button
          size="icon"
          aria-label="Send"
          title="Send"
          disabled={!text.trim()}
          onClick={thenFocusText(submit)}
          className="bg-accent text-background hover:bg-accent/85 disabled:bg-foreground/8 disabled:text-muted-foreground disabled:opacity-100"
        >
          <ArrowUp aria-hidden />
        </Button>
      )}
      {isProcessing && text.trim() && (
        <p
          role="status"
          className="absolute inset-x-0 top-full pt-0.5 text-center text-xs text-muted-foreground"
        >
          You can send this once the agent is done
        </p>
      )}
    </div>
  );
}

function useInsertedText(sessionId: string | undefined, insert: (text: string) => void): void {
  const latest = useRef(insert);
  useEffect(() => void (latest.current = insert));
  useEffect(() => {
    const take = ({ detail }: WindowEventMap['zentrove:insert-text']) => {
      if (detail.sessionId === undefined || detail.sessionId === sessionId) latest.current(detail.text);
    };
    window.addEventListener('zentrove:insert-text', take);
    return () => window.removeEventListener('zentrove:insert-text', take);
  }, [sessionId]);
}
