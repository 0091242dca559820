import { createHash, randomBytes } from 'node:crypto';

/** A secret of one sign-in, and what may be shown of it before the code is exchanged (S256). */
export function generatePKCE(): { verifier: string; challenge: string } {
  const verifier = randomBytes(32).toString('base64url');
  return { verifier, challenge: createHash('sha256').update(verifier).digest('base64url') };
}

/** What the provider sends back unchanged, so that nobody else can end the sign-in. */
export function generateState(): string {
  return randomBytes(16).toString('hex');
}
