import { ProtectionEdit } from '../../common/base/codes/binary/documentBinary.ts';
import { HashAlgorithm, olderAlgorithms } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { historyitem_Document_Protection } from '../../common/base/codes/historyItems.ts';
import { editor } from '../../common/base/globals.ts';
import { bool, byte, long, nested, text } from '../../common/base/records/kinds.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { ValueRecord } from '../../common/formatting/ValueRecord.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { olderPasswordKey } from '../../common/protection/olderPasswordKey.ts';
import { calculateProtectHash, recordOf } from '../../common/protection/passwordHash.ts';
import type { CDocument } from './CDocument.ts';

/** How text processors say SHA-512. */
const usualHash = {
  cryptProviderType: 'rsaAES',
  cryptAlgorithmClass: 'hash',
  cryptAlgorithmType: 'typeAny',
  cryptAlgorithmSid: 14,
} as const;

/** What nobody may do with a document that is open for editing, and what the file keeps of the password that ends it. */
export class DocumentProtection extends wordRecord(
  {
    /** Of `ProtectionEdit`. */
    edit: byte,
    enforcement: bool,
    formatting: bool,
    algorithmName: text,
    hashValue: text,
    saltValue: text,
    spinCount: long,
    // The same as text processors write and read it
    cryptProviderType: text,
    cryptAlgorithmClass: text,
    cryptAlgorithmType: text,
    cryptAlgorithmSid: long,
    cryptSpinCount: long,
    hash: text,
    salt: text,
  },
  ValueRecord,
) {
  /** What is left to do, of `ProtectionEdit`; `none` where the protection is not in force. */
  get allowed(): number {
    return (this.enforcement && this.edit) || ProtectionEdit.none;
  }

  get hasPassword(): boolean {
    return Boolean(this.hashValue || this.hash);
  }

  static async make(edit: number, password: string): Promise<DocumentProtection> {
    const protection = new DocumentProtection();
    protection.edit = edit;
    protection.enforcement = true;
    const { hashValue: hash, saltValue: salt, spinCount: cryptSpinCount } = await recordOf(olderPasswordKey(password));
    if (hash) Object.assign(protection, usualHash, { cryptSpinCount, hash, salt });
    return protection;
  }

  async isPassword(typed: string): Promise<boolean> {
    if (!this.hasPassword) return true;
    const { hashValue, saltValue, spinCount, algorithmName, hash, salt, cryptSpinCount, cryptAlgorithmSid } = this;
    const algorithm = HashAlgorithm[algorithmName as keyof typeof HashAlgorithm] ?? 0;
    if (hashValue) return (await calculateProtectHash(typed, saltValue ?? '', spinCount ?? 0, algorithm)) === hashValue;
    const older = olderAlgorithms[cryptAlgorithmSid ?? 0] ?? 0;
    return (await calculateProtectHash(olderPasswordKey(typed), salt ?? '', cryptSpinCount ?? 0, older)) === hash;
  }
}

export const CChangesDocumentProtection = propertyChange(
  historyitem_Document_Protection,
  nested(() => DocumentProtection),
  (document: CDocument, protection) => {
    document.Settings.DocumentProtection = protection ?? null;
    // Whoever has chosen to track nothing no longer can.
    if (document.isTrackingKept()) document.SetLocalTrackRevisions(null);
    editor?.kwe_OnProtectionUpdate?.();
  },
  { noLayout: true },
);
