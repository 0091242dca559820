type Fetch = typeof fetch;

/** What an agent's process asks the host when the server of a source no longer takes its sign-in. */
export interface RefusedSignIn {
  id: number;
  url: string;
  /** The header with which the server was connected. The SDK goes on with it. */
  given: string;
  /** The header that was refused. */
  refused: string;
}

export interface RenewedSignIn {
  id: number;
  /** The header that counts now. There is none when the refusal stands. */
  header?: string;
}

/** By the headers that were given first. */
const successors = new Map<string, string>();
let lastId = 0;

/** Sends a request, and once more when its sign-in has ended meanwhile: a turn can last longer than a token. */
export async function sendSignedIn(
  send: Fetch,
  input: Parameters<Fetch>[0],
  description?: Parameters<Fetch>[1],
): Promise<Response> {
  const headers = new Headers(description?.headers);
  const given = headers.get('authorization');
  if (!given || !process.connected) return send(input, description);
  const sendWith = (header: string) => {
    headers.set('authorization', header);
    return send(input, { ...description, headers });
  };
  const present = successors.get(given) ?? given;
  const response = await sendWith(present);
  if (response.status !== 401) return response;
  const next = await askHost({ url: String(input), given, refused: present });
  if (next === undefined) return response;
  successors.set(given, next);
  await response.body?.cancel();
  return sendWith(next);
}

function askHost(refusal: Omit<RefusedSignIn, 'id'>): Promise<string | undefined> {
  const id = (lastId += 1);
  return new Promise((resolve) => {
    const settle = (header?: string) => {
      process.off('message', hear);
      resolve(header);
    };
    const hear = (message: unknown) => {
      const answer = message as RenewedSignIn;
      if (answer.id === id) settle(answer.header);
    };
    process.on('message', hear);
    process.send?.({ id, ...refusal }, undefined, undefined, (error) => error && settle());
  });
}
