import { execFile } from 'node:child_process';

// What the user's address book calls those to whom a draft goes. Only macOS lets the app ask it.

const IMESSAGE_CONTACTS_LOOKUP_TIMEOUT_MS = 700;

/** Gets the handle as its argument, so that no handle can become a part of it. */
const IMESSAGE_CONTACTS_LOOKUP_SCRIPT = `on run argv
  set handle to item 1 of argv
  tell application "Contacts"
    set found to (people whose value of emails contains handle)
    if found is {} then set found to (people whose value of phones contains handle)
    if found is {} then return ""
    return name of item 1 of found
  end tell
end run`;

/** What was found, and also that nothing was, for as long as the app runs. */
const knownNames = new Map<string, string | undefined>();
const runningLookups = new Map<string, Promise<string | undefined>>();

/** Gives the part of a recipient that names a person: chats have ids like "iMessage;-;+1555". */
export function normalizeImessageHandle(recipientId: string): string {
  return (recipientId.split(';-;').at(-1) ?? '').trim();
}

/** Gives a name that is known already. Otherwise it is looked up for the next time. */
export function resolveImessageDisplayName(recipientId: string): string | undefined {
  const handle = normalizeImessageHandle(recipientId);
  void requestImessageDisplayNameLookup(handle);
  return knownNames.get(handle);
}

/** Asks the address book once for each handle. */
export async function requestImessageDisplayNameLookup(handle: string): Promise<string | undefined> {
  // The program would take one that begins like an option for an option.
  if (process.platform !== 'darwin' || !handle || handle.startsWith('-')) return undefined;
  if (knownNames.has(handle)) return knownNames.get(handle);
  const lookup = runningLookups.get(handle) ?? askContacts(handle);
  runningLookups.set(handle, lookup);
  const name = await lookup;
  knownNames.set(handle, name);
  runningLookups.delete(handle);
  return name;
}

function askContacts(handle: string): Promise<string | undefined> {
  const args = ['-e', IMESSAGE_CONTACTS_LOOKUP_SCRIPT, handle];
  const limits = { timeout: IMESSAGE_CONTACTS_LOOKUP_TIMEOUT_MS, killSignal: 'SIGKILL' } as const;
  return new Promise<string | undefined>((resolve) => {
    execFile('osascript', args, limits, (error, output) =>
      resolve(error ? undefined : output.trim() || undefined),
    );
  }).catch(() => undefined); // A handle that no program can be given.
}
