import { isRecord } from '@zentrove/core/json/is-record';

/**
 * Keeps answers in the conversation's file whose request had to be repeated. The SDK only writes down the failure with the next message,
 * as if both had followed the question instead of the answer. An agent that continues from the file would not know that answer.
 */
export function keepRepeatedAnswers(): void {
  const written = new Set<unknown>();
  let last: unknown;
  JSON.stringify = new Proxy(JSON.stringify, {
    apply(stringify, self, given: Parameters<typeof JSON.stringify>) {
      const [entry] = given as unknown[];
      // Sub-agents have files of their own. An entry that is written again must not follow one of its successors.
      if (isRecord(entry) && 'parentUuid' in entry && !entry.isSidechain && !written.has(entry.uuid)) {
        if (entry.subtype === 'api_error' && last) entry.parentUuid = last;
        last = entry.uuid;
        written.add(last);
      }
      return Reflect.apply(stringify, self, given);
    },
  });
}
