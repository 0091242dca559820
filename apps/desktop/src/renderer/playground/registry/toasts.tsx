import { cn } from '@zentrove/ui';
import { useState, type ReactNode } from 'react';
import { toast } from 'sonner';
import { Button } from '../../kit/buttons/button.tsx';
import { entries } from './entries.ts';

const LONG_ADDRESS =
  'https://api.example.com/v2/organisations/northern-lights/projects/quarterly-report-of-the-whole-team/resources/4815162?view=full&lang=en-GB';

const TOAST_TYPES = [
  { id: 'default', label: 'Default', dot: 'bg-foreground' },
  { id: 'success', label: 'Success', dot: 'bg-[#22c55e]' },
  { id: 'error', label: 'Error', dot: 'bg-[#ef4444]' },
  { id: 'warning', label: 'Warning', dot: 'bg-[#f59e0b]' },
  { id: 'info', label: 'Info', dot: 'bg-[#3b82f6]' },
  { id: 'loading', label: 'Loading', dot: 'bg-[#a855f7]' },
  { id: 'action', label: 'With Action', dot: 'bg-foreground' },
  { id: 'long-url', label: 'With Long URL and Action', dot: 'bg-[#06b6d4]' },
] as const;
type ToastType = (typeof TOAST_TYPES)[number]['id'];

const RAISE: Record<ToastType, () => void> = {
  default: () => toast('Default toast', { description: 'This is a basic notification.' }),
  success: () => toast.success('Success!', { description: 'Your action completed successfully.' }),
  error: () => toast.error('Error', { description: 'Something went wrong. Please try again.' }),
  warning: () => toast.warning('Warning', { description: 'This action may have consequences.' }),
  info: () => toast.info('Info', { description: 'Here is some useful information.' }),
  loading: () => toast.loading('Loading...', { description: 'Please wait while we process.' }),
  action: () =>
    toast('Session deleted', {
      description: 'Your session has been removed.',
      action: { label: 'Undo', onClick: () => toast.success('Restored!') },
    }),
  'long-url': () =>
    toast('Resource available', {
      description: LONG_ADDRESS,
      action: { label: 'Open', onClick: () => toast.success('Opening URL...') },
    }),
};

function finishInPlace(): void {
  const id = toast.loading('Processing...');
  setTimeout(() => toast.success('Done!', { id }), 2000);
}

function stackThree(): void {
  for (const number of [1, 2, 3]) setTimeout(() => toast(`Toast ${number}`), (number - 1) * 200);
}

function ToastPlayground() {
  const [last, setLast] = useState<ToastType>('default');
  return (
    <div className="flex max-w-2xl flex-col gap-8 p-6">
      <Group
        title="Toast Types"
        text={
          <>
            Click to trigger different toast styles. Last triggered:{' '}
            <span className="font-medium">{last}</span>
          </>
        }
      >
        {TOAST_TYPES.map(({ id, label, dot }) => (
          <Button
            key={id}
            variant="outline"
            size="sm"
            aria-pressed={id === last}
            className={cn(id === last && 'ring-2 ring-accent')}
            onClick={() => {
              setLast(id);
              RAISE[id]();
            }}
          >
            <span aria-hidden className={cn('size-2 rounded-full', dot)} />
            {label}
          </Button>
        ))}
      </Group>
      <Group title="Quick Actions">
        <Button variant="destructive" size="sm" onClick={() => toast.dismiss()}>
          Dismiss All
        </Button>
        <Button variant="outline" size="sm" onClick={finishInPlace}>
          Loading → Success
        </Button>
        <Button variant="outline" size="sm" onClick={stackThree}>
          Stack 3 Toasts
        </Button>
      </Group>
    </div>
  );
}

function Group({ title, text, children }: { title: string; text?: ReactNode; children: ReactNode }) {
  return (
    <section>
      <h3 className="font-medium">{title}</h3>
      {text && <p className="text-muted-foreground">{text}</p>}
      <div className="mt-3 flex flex-wrap gap-2">{children}</div>
    </section>
  );
}

/** Toasts of every kind. They appear in the page's own corner. */
export const toastsComponents = entries([
  {
    id: 'sonner-toasts',
    name: 'Sonner Toasts',
    category: 'Toast Messages',
    description: 'Toast notifications with different types, actions, and stacking behavior',
    component: ToastPlayground,
    props: [],
  },
]);
