import { newGuid } from '../../base/ids/newGuid.ts';
import { bool, text } from '../../base/records/kinds.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';
import type { CShape } from './CShape.ts';

/** What people say of a signature that they ask for. */
export interface SignatureRequest {
  readonly signer?: string | undefined;
  /** The title of who is to sign. */
  readonly signer2?: string | undefined;
  readonly email?: string | undefined;
  readonly instructions?: string | undefined;
  /** Whether the signature will tell its day. */
  readonly showDate?: boolean | undefined;
}

/** The line on which somebody is asked to sign. */
export class CSignatureLine extends formatRecord({
  id: text,
  showDate: bool,
  instructions: text,
  signer: text,
  signer2: text,
  email: text,
}) {
  copy(): this {
    return this.createDuplicate();
  }

  setProperties(properties: SignatureRequest): void {
    const { showDate, instructions, signer, signer2, email } = properties;
    Object.assign(this, { showDate, instructions, signer, signer2, email });
  }
}

/** A copy of a line asks for a signature of its own: who signs on the one has not signed on the other. */
export function askAnew(copy: CShape): void {
  const line = copy.signatureLine?.copy();
  if (line) copy.setSignature(Object.assign(line, { id: newGuid() }));
}
