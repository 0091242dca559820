/**
 * What every script that the shell runs in a window has in scope, as the constant `surface`. The script shares the
 * document with the page, and none of its values.
 */
export interface Surface<Input, Calls = Record<never, never>> {
  readonly input: Input;
  call<Name extends keyof Calls & string>(
    name: Name,
    ...values: ParametersOf<Calls[Name]>
  ): Promise<AnswerOf<Calls[Name]>>;
  /** Ends the script's work; the host receives the result. */
  finish(result?: unknown): void;
}

type ParametersOf<Call> = Call extends (...values: infer Values) => unknown ? Values : never;
type AnswerOf<Call> = Call extends (...values: never[]) => infer Answer ? Awaited<Answer> : never;
