import { createHash, pbkdf2Sync } from 'node:crypto';
import { homedir, hostname } from 'node:os';
import { getFallbackMachineId, getLoginName, getStableMachineId } from './machine-id.ts';

// The key of the credential file comes from the machine, so that nobody is asked for a password, and a copy of the file
// opens nowhere else.

/** These name the two ways to make a key. With another text no stored credential could be read. */
const CURRENT_KEY_CONTEXT = 'zentrove-key-v2';
const LEGACY_KEY_CONTEXT = 'zentrove-key-v1';

const PBKDF2_ITERATIONS = 100_000;
const KEY_SIZE = 32;

/** Makes each key once: it takes long enough to be felt, and the machine may have to run a command for it. */
export class EncryptionKeys {
  #machineId: string | undefined;
  readonly #keys = new Map<string, Buffer>();

  /** The key to write with. A machine that cannot be asked just now gets the one of a machine without an identifier. */
  getCurrent(salt: Buffer): Buffer {
    try {
      return this.#getMachineKey(salt);
    } catch {
      return this.#getFallbackKey(salt);
    }
  }

  /**
   * Gives the keys with which this machine may have written, the current one first. It ends with an error when the machine
   * could not be asked: a file that none of the keys opens may still be its own.
   */
  *listAll(salt: Buffer): Generator<Buffer, void> {
    let failure: { error: unknown } | undefined;
    try {
      yield this.#getMachineKey(salt);
    } catch (error) {
      failure = { error };
    }
    yield this.#getFallbackKey(salt);
    yield this.#derive(hostname() + getLoginName() + homedir() + LEGACY_KEY_CONTEXT, salt);
    if (failure) throw failure.error;
  }

  #getMachineKey(salt: Buffer): Buffer {
    this.#machineId ??= getStableMachineId();
    return this.#derive(this.#machineId + CURRENT_KEY_CONTEXT, salt);
  }

  #getFallbackKey(salt: Buffer): Buffer {
    return this.#derive(getFallbackMachineId() + CURRENT_KEY_CONTEXT, salt);
  }

  #derive(secret: string, salt: Buffer): Buffer {
    const digest = createHash('sha256').update(secret).digest();
    const name = Buffer.concat([digest, salt]).toString('base64');
    const key = this.#keys.get(name) ?? pbkdf2Sync(digest, salt, PBKDF2_ITERATIONS, KEY_SIZE, 'sha256');
    this.#keys.set(name, key);
    return key;
  }
}
