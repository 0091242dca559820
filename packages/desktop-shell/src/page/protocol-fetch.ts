import { PROTOCOL_PATH } from '../protocol-path.ts';

/** The schemes that the app itself answers. */
declare const protocolSchemes: string[];

// Browsers fetch no scheme that they do not know, though they load images of it. So the page's own origin stands in.
const ownFetch = window.fetch;
if (protocolSchemes.length > 0) {
  window.fetch = (input, init) => ownFetch(standIn(input), init);
}

function standIn(input: RequestInfo | URL): RequestInfo | URL {
  const address = input instanceof Request ? input.url : String(input);
  const scheme = protocolSchemes.find((one) => address.startsWith(`${one}://`));
  if (!scheme) return input;
  const url = location.origin + PROTOCOL_PATH + address.replace('://', '/');
  return input instanceof Request ? new Request(url, input) : url;
}
