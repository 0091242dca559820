import { useState, type FormEvent } from 'react';
import type { CredentialResponse } from '#contract';
import {
  isCredentialComplete,
  toCredentialResponse,
  type CredentialFormRequest,
} from './credential-fields.ts';

/**
 * Gives the props of a form for a secret. What is typed in stands in its fields alone: no state holds it, and it is gone with
 * them.
 * @param siteUrl by which a password manager finds the login that belongs there
 */
export function useCredentialForm(
  request: CredentialFormRequest,
  siteUrl: string | undefined,
  onAnswer: (response: CredentialResponse) => void,
) {
  const [isComplete, setIsComplete] = useState(false);
  return {
    isComplete,
    formProps: {
      action: siteUrl && /^https?:\/\//i.test(siteUrl) ? siteUrl : undefined,
      method: 'post',
      onChange({ currentTarget }: FormEvent<HTMLFormElement>): void {
        setIsComplete(isCredentialComplete(request, readTexts(currentTarget)));
      },
      onSubmit(event: FormEvent<HTMLFormElement>): void {
        // It never goes to that address: the host keeps the secret.
        event.preventDefault();
        const texts = readTexts(event.currentTarget);
        if (isCredentialComplete(request, texts)) onAnswer(toCredentialResponse(request, texts));
      },
    },
  };
}

function readTexts(form: HTMLFormElement): string[] {
  return [...new FormData(form).values()].map(String);
}
