/*
 * Finds the text record with the password for changing a presentation, and derives from it the
 * salted SHA-512 hash that a package stores in its place. Where the first function finds no
 * record, its empty result makes the second return nothing.
 */
import { sha512 } from '@noble/hashes/sha2.js';
import { toBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import { hashPassword } from '../encryption/passwordHash.ts';
import { wideText } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec } from './codes.ts';
import type { PresentationFile } from './PresentationFile.ts';
import { laterRecords } from './textBlocks.ts';

const rounds = 100_000;

/** The password without which a presentation is only read; empty where everybody may change it. */
export function passwordToChange({ document }: Pick<PresentationFile, 'document'>): string {
  const later = laterRecords(document.child(Rec.list), '___PPT10');
  const password = later.find(({ type, instance }) => type === Rec.text && instance === 3);
  return password ? wideText(password.data) : '';
}

/** What newer files keep of it. */
export function verifierOf(password: string): XmlElement | undefined {
  if (!password) return undefined;
  // The salt is new on each call, so equal passwords give different hashes. Salt and round count
  // are written beside the hash because a later check must repeat it with the same values.
  const salt = crypto.getRandomValues(new Uint8Array(16));
  return xml('p:modifyVerifier', {
    cryptProviderType: 'rsaAES',
    cryptAlgorithmClass: 'hash',
    cryptAlgorithmType: 'typeAny',
    cryptAlgorithmSid: 14,
    spinCount: rounds,
    saltData: toBase64(salt),
    hashData: toBase64(hashPassword(sha512, password, salt, rounds, true)),
  });
}
