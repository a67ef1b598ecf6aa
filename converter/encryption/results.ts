/** What comes of a password. */
export type Decrypted =
  | { result: 'wrongPassword' }
  /** `isIntact` is false where the file was changed by somebody without the password, or is damaged. */
  | { result: 'open'; bytes: Uint8Array; isIntact: boolean };

/** The file is encrypted in a way that this system does not know. */
export class UnknownEncryptionError extends Error {
  constructor() {
    super('the file is encrypted in an unknown way');
  }
}
