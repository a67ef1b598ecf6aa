import { methodsOf } from '../base/methods.ts';
import { viewerPage } from '../base/viewerPage.ts';

/** What the commands ask of an editor. */
interface LockedEditor {
  isDocumentModified(): boolean;
  kwe_hasPassword(): boolean;
  kwe_getSignatures(): kwe_CSignature[];
  sendEvent(name: string, ...args: unknown[]): void;
}

/** As numbers: an unknown one could not be checked. */
const states = { valid: 0, invalid: 1, unknown: -1 };

/** A digital signature of the document's file. */
export class kwe_CSignature {
  constructor(
    private readonly signer: string,
    private readonly time: string,
    private readonly line: string,
    private readonly state: keyof typeof states,
    private readonly purpose = '',
  ) {}
  kwe_getSigner(): string {
    return this.signer;
  }
  kwe_getDate(): string {
    return this.time;
  }
  /** Why somebody signed. */
  kwe_getPurpose(): string {
    return this.purpose;
  }
  /** The line in the document on which it stands; empty where nobody had asked for it. */
  kwe_getGuid(): string {
    return this.line;
  }
  /** 0 for a valid signature, 1 for one that doesn't hold, −1 for one that nobody could check. */
  kwe_getValid(): number {
    return states[this.state];
  }
}

/** What protects the document's file. Only the page around the editor knows its password, asks for it and encrypts with it. */
export const fileProtectionApi = methodsOf<LockedEditor>()({
  kwe_getSignatures(): kwe_CSignature[] {
    return (viewerPage()?.signaturesOfFile?.() ?? []).map(
      ({ signer, time, line, state, purpose }) => new kwe_CSignature(signer, time, line, state, purpose),
    );
  },
  /** Whether somebody has signed on a line of the document, so that it asks nobody any more. */
  isLineSigned(id: string | undefined): boolean {
    return Boolean(id) && this.kwe_getSignatures().some((signature) => signature.kwe_getGuid() === id);
  },
  /** Whether there is somebody who encrypts files. */
  kwe_canHavePassword(): boolean {
    return viewerPage()?.changePassword !== undefined;
  },
  kwe_hasPassword(): boolean {
    return viewerPage()?.hasPassword?.() ?? false;
  },
  /** Has the person choose a password, or removes it; "kwe_onDocumentPassword" (whether there is one) follows. */
  async kwe_changePassword(isRemoved = false): Promise<void> {
    if (await viewerPage()?.changePassword?.(isRemoved))
      this.sendEvent('kwe_onDocumentModifiedChanged', this.isDocumentModified());
    this.sendEvent('kwe_onDocumentPassword', this.kwe_hasPassword());
  },
});
