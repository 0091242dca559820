import { Spinner } from '@zentrove/ui';
import { ArrowLeft } from 'lucide-react';
import { useEffect, useId, type ComponentProps, type ReactNode, type RefObject } from 'react';
import { Button, type ButtonProps } from '../../../kit/buttons/button.tsx';
import { Input } from '../../../kit/forms/input.tsx';
import { Label } from '../../../kit/forms/label.tsx';

// Of these the steps are made in which the user adds a workspace.

/** The card of a step. */
export function AddWorkspaceContainer({ children }: { children: ReactNode }) {
  return (
    <div className="mx-auto flex w-[min(28rem,calc(100vw-2rem))] flex-col items-center rounded-xl bg-background p-7 shadow-strong">
      {children}
    </div>
  );
}

export function AddWorkspaceStepHeader({ title, description }: { title: string; description?: string }) {
  return (
    <header className="mb-6 text-center">
      <h2 className="text-lg font-semibold">{title}</h2>
      {description && <p className="mt-1 text-balance text-muted-foreground">{description}</p>}
    </header>
  );
}

export function AddWorkspaceBackButton(props: ComponentProps<'button'>) {
  return (
    <Button
      variant="ghost"
      size="sm"
      className="-mt-3 -ml-3 h-7 self-start px-2 text-muted-foreground"
      {...props}
    >
      <ArrowLeft aria-hidden />
      Back
    </Button>
  );
}

interface NameFieldProps extends Omit<ComponentProps<typeof Input>, 'onChange'> {
  onNameChange: (name: string) => void;
}

export function AddWorkspaceNameField({ onNameChange, ...rest }: NameFieldProps) {
  const id = useId();
  return (
    <>
      <Label htmlFor={id}>Workspace name</Label>
      <Input
        id={id}
        onChange={({ target }) => onNameChange(target.value)}
        placeholder="My Workspace"
        autoComplete="off"
        className="mt-2"
        {...rest}
      />
    </>
  );
}

/** A field loses the focus while it is disabled. Whoever is refused goes on in it. */
export function useFocusWhenRefused(field: RefObject<HTMLElement | null>, isRefused: boolean): void {
  useEffect(() => {
    if (isRefused && document.activeElement === document.body) field.current?.focus();
  }, [field, isRefused]);
}

interface PrimaryButtonProps extends ButtonProps {
  loading?: boolean;
  loadingText?: string;
}

/** Finishes a step. */
export function AddWorkspacePrimaryButton({
  loading = false,
  loadingText,
  disabled,
  children = 'Continue',
  ...rest
}: PrimaryButtonProps) {
  return (
    <Button type="submit" className="mt-6 w-full" disabled={disabled || loading} {...rest}>
      {loading && <Spinner />}
      {loading ? (loadingText ?? children) : children}
    </Button>
  );
}

export function AddWorkspaceSecondaryButton(props: ButtonProps) {
  return <Button variant="secondary" size="sm" {...props} />;
}

/** Says why a step does not go on. */
export function AddWorkspaceProblem({ id, children }: { id?: string; children: string | undefined }) {
  return (
    <p id={id} role="alert" className="w-full text-destructive wrap-anywhere not-empty:mt-2">
      {children}
    </p>
  );
}
