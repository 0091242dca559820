import { toVisibleText } from '@zentrove/core/permissions/visible-text';
import { LongText } from '@zentrove/ui';
import { KeyRound } from 'lucide-react';
import { useState, type FormEvent } from 'react';
import type { CredentialResponse, Message } from '#contract';
import { Button } from '../kit/buttons/button.tsx';
import { Input } from '../kit/forms/input.tsx';
import { answerCredentialRequest, startSignIn } from '../sessions/session-calls.ts';
import { useSecretRecipient } from './useSecretRecipient.ts';

/** The agent needs access to a service: the user types in a secret, which only the host gets, or signs in with the browser. */
export function AuthRequestCard({ message, sessionId }: { message: Message; sessionId: string }) {
  const { authRequestId = '', authRequestType, authSourceName, authStatus, authHint, authError } = message;
  const [isBusy, setIsBusy] = useState(false);
  const isPending = authStatus === 'pending';
  const isCredential = authRequestType === 'credential';
  const recipient = useSecretRecipient(isPending && isCredential ? message.authSourceSlug : undefined);

  const answer = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const response = { ...readResponse(message, new FormData(event.currentTarget)), recipient };
    setIsBusy(true);
    await (isCredential
      ? answerCredentialRequest(sessionId, authRequestId, response)
      : startSignIn(sessionId, authRequestId));
    setIsBusy(false);
  };

  return (
    <form
      aria-label={`Access to ${authSourceName}`}
      onSubmit={answer}
      className="flex max-w-md flex-col gap-3 rounded-xl px-4 py-3 wrap-anywhere shadow-minimal"
    >
      <p className="flex gap-2.5">
        <KeyRound aria-hidden className="mt-0.5 size-4 shrink-0 text-muted-foreground" />
        <span>
          <span className="font-medium">{authSourceName}</span>{' '}
          <span className="text-muted-foreground">{OUTCOMES[authStatus ?? 'pending']}</span>
          {authError && <LongText>{` ${authError}`}</LongText>}
        </span>
      </p>
      {isPending && isCredential && (
        <>
          {listFields(message).map(({ name, label, isOptional, isSecret = true }, index) => (
            <label key={name} className="flex flex-col gap-1 text-sm">
              {label}
              <Input
                name={String(index)}
                type={isSecret ? 'password' : 'text'}
                required={!isOptional}
                disabled={isBusy}
                autoComplete="off"
              />
            </label>
          ))}
          {recipient && (
            <p className="text-sm">
              What you enter goes to <span className="font-medium">{toVisibleText(recipient)}</span>.
            </p>
          )}
          {authHint && (
            <p className="text-xs text-muted-foreground">
              <LongText>{authHint}</LongText>
            </p>
          )}
        </>
      )}
      {isPending && (
        <Button type="submit" variant="outline" disabled={isBusy} className="self-start">
          {isCredential ? 'Save' : isBusy ? 'Connecting' : 'Connect'}
        </Button>
      )}
    </form>
  );
}

const OUTCOMES = {
  pending: 'needs your permission before the agent can use it.',
  completed: 'is connected.',
  cancelled: 'was not connected.',
  failed: 'could not be connected.',
} satisfies Record<NonNullable<Message['authStatus']>, string>;

interface Field {
  name: string;
  label: string;
  isOptional?: boolean;
  isSecret?: boolean;
}

function listFields({
  authCredentialMode,
  authHeaderName,
  authHeaderNames = [],
  authLabels = {},
  authPasswordRequired = true,
}: Message): Field[] {
  switch (authCredentialMode) {
    case 'basic':
      return [
        { name: 'username', label: authLabels.username || 'Username', isSecret: false },
        {
          name: 'password',
          label: (authLabels.password || 'Password') + (authPasswordRequired ? '' : ' (optional)'),
          isOptional: !authPasswordRequired,
        },
      ];
    case 'multi-header':
      return authHeaderNames.map((name) => ({ name, label: name }));
    default: {
      const label = authLabels.credential || (authCredentialMode === 'bearer' ? 'Access Token' : 'API Key');
      return [{ name: 'value', label: authHeaderName ? `${label} (${authHeaderName})` : label }];
    }
  }
}

function readResponse(message: Message, form: FormData): CredentialResponse {
  const values = Object.fromEntries(
    listFields(message).map(({ name }, index) => [name, String(form.get(String(index)) ?? '').trim()]),
  );
  const isForHeaders = message.authCredentialMode === 'multi-header';
  return { type: 'credential', cancelled: false, ...(isForHeaders ? { headers: values } : values) };
}
