import { Square } from 'lucide-react';
import { Button } from '../../kit/buttons/button.tsx';

/** Breaks off what the agent does. */
export function StopButton({ onStop }: { onStop: () => void }) {
  return (
    <Button size="icon" aria-label="Stop" title="Stop" onClick={onStop} className="size-8 rounded-full">
      <Square aria-hidden className="size-3! fill-current" />
    </Button>
  );
}
