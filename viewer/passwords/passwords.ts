import { ExitCode } from '#converter/module.ts';
import { olderPasswordKey } from '#pravik/common/protection/olderPasswordKey.ts';
import { converterTurn, fileTurn, kvt } from '../converter.ts';
import { cancelled, loadPart } from '../errors.ts';
import { extensionOf } from '../file-kind.ts';
import type { ConvertResult, DecryptResult } from '../kvt/protocol.ts';
import type { Reservation } from '../kvt/reservation.ts';
import { holdFiles } from '../lostFiles.ts';
import { hasSecrets, open } from '../state.ts';
import { dropUnsavedWork } from '../unsavedWork.ts';
import { showOwnersLimit } from './ownersPassword.ts';
import { askPassword } from './passwordDialog.ts';

/** Workbooks that nobody may change are encrypted with this one, which every program knows. */
const openPassword = 'VelvetSweatshop';

const troubles: Readonly<Partial<Record<DecryptResult['result'], string>>> = {
  damaged: 'The file is damaged and cannot be opened.',
  unknown: 'The file is protected in a way that this version does not know.',
};

/** A workbook that everybody can read, though it is encrypted; null for any other file. */
export async function openToAll(name: string, file: Uint8Array): Promise<Uint8Array<ArrayBuffer> | null> {
  if (!extensionOf(name).startsWith('xls')) return null;
  return (await fileTurn((converter) => converter.decrypt(file, openPassword))).bytes ?? null;
}

export interface UnlockedFile {
  file: Blob;
  password: string | undefined;
  /** A sentence for each fault of the file. */
  losses: readonly string[];
}

/** Older files and open documents look the same when they are encrypted: they tell it when they are read. */
export const asksForPassword = (ext: string, { exitCode }: ConvertResult): boolean =>
  exitCode === ExitCode.encryptedInput && ['doc', 'xls', 'ppt', 'odt', 'ods', 'odp'].includes(ext);

/** Decrypts a file with the password that the person gives, unless the one `typed` before opens it. */
export async function unlock(
  name: string,
  file: Uint8Array,
  signal: AbortSignal,
  typed?: string,
): Promise<UnlockedFile> {
  let unlocked: DecryptResult | undefined;
  const isRight = async (password: string): Promise<boolean> => {
    const found = await converterTurn(() => kvt.decrypt(file, password));
    const trouble = troubles[found.result];
    if (trouble) throw new Error(trouble);
    if (found.result === 'open') unlocked = found;
    return found.result === 'open';
  };
  let password = typed !== undefined && (await isRight(typed)) ? typed : undefined;
  const isForAll = !unlocked && extensionOf(name).startsWith('xls') && (await isRight(openPassword));
  if (!unlocked && !isForAll) {
    signal.throwIfAborted();
    const answer = await askPassword({
      title: name,
      text: 'This file opens with its password.',
      action: 'Open',
      signal,
      check: async (typed) => ((await isRight(typed)) ? null : 'The password is wrong.'),
    });
    if (answer === null) throw cancelled();
    password = answer;
  }
  const { bytes, isIntact } = unlocked!;
  return {
    file: new Blob([bytes!]),
    password,
    losses: isIntact ? [] : ['what was damaged or changed after the file had been encrypted'],
  };
}

/** Whether the person has the password without which a file is only read. */
export async function askToChange(name: string, reservation: Reservation, signal: AbortSignal): Promise<boolean> {
  const { isPassword } = await loadPart(() => import('#pravik/common/protection/passwordHash.ts'));
  const answer = await askPassword({
    title: name,
    text: 'Whoever has its password may change this file. Without it, you can read the file.',
    action: 'Change',
    refusal: 'Only read',
    signal,
    check: async (typed) =>
      (await isPassword(reservation, reservation.isOfKey ? olderPasswordKey(typed) : typed))
        ? null
        : 'The password is wrong.',
  });
  return answer !== null;
}

export const hasPassword = (): boolean => open.doc?.password !== undefined;
export const hasNewPassword = (): boolean => open.doc?.password !== open.doc?.keptPassword;

/** Gives the open document a password, another one, or none. Answers whether its file will be another one than before. */
export async function changePassword(isRemoved: boolean): Promise<boolean> {
  const { doc, work } = open;
  if (!doc) return false;
  if (doc.hasOwner) {
    showOwnersLimit('password');
    return false;
  }
  if (isRemoved) {
    const had = hasPassword();
    doc.password = undefined;
    return had;
  }
  const password = await askPassword({
    title: hasPassword() ? 'Change the password' : 'Encrypt the document',
    text: 'From the next saving on, the file opens with this password alone. Nobody can recover it.',
    action: 'Set the password',
    isNew: true,
    signal: work.signal,
  });
  if (password === null || password === doc.password) return false;
  const wasOpen = !hasSecrets(doc);
  doc.password = password;
  // What was kept before could be read without it.
  if (wasOpen) dropUnsavedWork();
  void holdFiles(doc, doc.content);
  return true;
}
