import { bool, text } from '../../base/records/kinds.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';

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

  setProperties(properties: Partial<Omit<CSignatureLine, 'id'>>): void {
    const { showDate, instructions, signer, signer2, email } = properties;
    Object.assign(this, { showDate, instructions, signer, signer2, email });
  }
}
