/** A row of the channel table: the channel's name, and the member of `windowBridge` that uses it. */
interface Row<Kind, Name, Member> {
  readonly kind: Kind;
  readonly name: Name;
  readonly member: Member;
}

// The type of what a row carries cannot be inferred together with its names, hence the two calls.

/** A window asks and gets one answer: the result, or a rejection with the text of the failure. */
export function request<Signature>() {
  return <Name extends string, Member extends string | null>(
    name: Name,
    member: Member,
  ): Row<'request', Name, Member> & { signature?: Signature } => ({ kind: 'request', name, member });
}

/** A window tells the host something and hears nothing back. */
export function send<Signature>() {
  return <Name extends string, Member extends string>(
    name: Name,
    member: Member,
  ): Row<'send', Name, Member> & { signature?: Signature } => ({ kind: 'send', name, member });
}

/** The host tells windows something. A window that is not listening misses it. */
export function push<Value = void>() {
  return <Name extends string, Member extends string>(
    name: Name,
    member: Member,
  ): Row<'push', Name, Member> & { value?: Value } => ({ kind: 'push', name, member });
}
