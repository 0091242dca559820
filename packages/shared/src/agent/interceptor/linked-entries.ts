import { isRecord } from '@zentrove/core/json/is-record';

/**
 * Keeps a saved conversation in one line, since an agent that continues it only follows one. The SDK links each result of a tool to its
 * call, so after parallel calls, the agent would not know the documents and skills that they have opened. And the SDK writes down a
 * repeated request with the next message, as if both had followed the question instead of the answer.
 */
export function linkEntries(): void {
  const written = new Set<unknown>();
  let last: unknown;
  JSON.stringify = new Proxy(JSON.stringify, {
    apply(stringify, self, given: Parameters<typeof JSON.stringify>) {
      const [entry] = given as unknown[];
      // Sub-agents have files of their own. An entry that is written again must not follow one of its successors.
      if (isRecord(entry) && 'parentUuid' in entry && !entry.isSidechain && !written.has(entry.uuid)) {
        // The SDK may have placed the others so that they leave out a broken answer.
        const isMisplaced = entry.sourceToolAssistantUUID || entry.subtype === 'api_error';
        if (isMisplaced && last) entry.parentUuid = last;
        last = entry.uuid;
        written.add(last);
      }
      return Reflect.apply(stringify, self, given);
    },
  });
}
