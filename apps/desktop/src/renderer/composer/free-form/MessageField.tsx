import { useSyncExternalStore } from 'react';
import { RichTextInput, type RichTextInputProps } from '../text-field/RichTextInput.tsx';
import type { MessageText } from './message-text.ts';

interface MessageFieldProps extends Omit<RichTextInputProps, 'value'> {
  message: MessageText;
}

/** Of the whole composer, a key draws only this. */
export function MessageField({ message, ...props }: MessageFieldProps) {
  const text = useSyncExternalStore(message.subscribe, message.read);
  return (
    <RichTextInput
      {...props}
      aria-label="Message"
      value={text}
      className="max-h-[min(66vh,540px)] min-h-16 overflow-y-auto px-4 pt-3.5 pb-2 text-sm"
    />
  );
}
