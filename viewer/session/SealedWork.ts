import { errorText } from '../errors.ts';
import { log, type OpenDocument } from '../state.ts';
import { findSeal } from './findSeal.ts';
import type { LeftWork } from './leftWork.ts';
import { Seal } from './Seal.ts';

/** Seals what is left of work in a session with the password of its document, and opens it again. */
export class SealedWork {
  private readonly filePassword: string | undefined;
  /** What the person has typed so far. */
  private readonly passwords: string[];
  private seal: Seal | null = null;
  /** With what the work of other members was opened. */
  private readonly opened = new Map<string, Seal>();
  /** Resolves when there is a key; null where nobody needs to wait for it. */
  coming: Promise<void> | null = null;
  private opening: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly doc: OpenDocument,
    private readonly signal: AbortSignal,
  ) {
    this.filePassword = doc.keptPassword;
    this.passwords = doc.keptPassword === undefined ? [] : [doc.keptPassword];
  }
  /** Who opens the session again types what its file opens with, whatever password the document gets meanwhile. */
  private get password(): string | undefined {
    return this.filePassword ?? this.doc.password;
  }

  /** Makes the key for the password that the document has now. */
  async prepare(): Promise<void> {
    this.coming = this.makeSeal();
    await this.coming;
    this.coming = null;
  }
  private async makeSeal(): Promise<void> {
    const { password } = this;
    try {
      this.seal = password === undefined ? null : await Seal.of(password);
    } catch (error) {
      log(`nothing can be encrypted here: ${errorText(error)}`);
    }
  }

  /** With what the document is sealed that a member has left. */
  sealOf(member: string): Seal | null {
    return this.opened.get(member) ?? this.seal;
  }

  /** The work as it may lie on the device; null where it may not. */
  close(work: LeftWork): LeftWork | null {
    return this.seal?.close(work) ?? (this.password === undefined ? work : null);
  }

  /**
   * The document may have had another password when the work was left, for which the person is asked. Null where he does not
   * give it: the work stays where it is.
   */
  open(work: LeftWork): Promise<LeftWork | 'damaged' | null> {
    // One question after the other.
    const opened = this.opening
      .then(() => this.openNow(work))
      .catch((error: unknown) => {
        log(`what was left stays encrypted: ${errorText(error)}`);
        return null;
      });
    this.opening = opened;
    return opened;
  }
  private async openNow(work: LeftWork): Promise<LeftWork | 'damaged' | null> {
    const { salt, proof } = work;
    if (!salt) return work;
    let opened: LeftWork | null = null;
    const question = {
      doc: this.doc,
      text: 'What you did last here without a connection is still on this device, under another password of this document.',
      signal: this.signal,
      salt,
      proof,
    };
    const found = await findSeal(question, this.passwords, (seal) => {
      opened = seal.open(work);
      return opened !== null || seal.fits(work);
    });
    if (!found) return null;
    if (!this.passwords.includes(found.password)) this.passwords.push(found.password);
    this.opened.set(work.member, found.seal);
    return opened ?? 'damaged';
  }
}
