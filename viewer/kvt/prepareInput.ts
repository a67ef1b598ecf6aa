import { CompoundFile } from '#converter/compound/CompoundFile.ts';
import { macrosOf } from '#converter/compound/olderMacros.ts';
import { salvageCompound } from '#converter/compound/salvageCompound.ts';
import { tellOfPart } from '#converter/package/partNames.ts';
import { PresentationFile } from '#converter/ppt/PresentationFile.ts';
import { macrosOfPresentation } from '#converter/ppt/storage.ts';
import { salvageArchive } from '#pravik/common/base/zip/salvageArchive.ts';
import { ownBytes } from '../bytes.ts';
import { errorText } from '../errors.ts';
import { readEmbeddedFonts } from '../fonts/embedded-fonts.ts';
import type { UserFont } from '../fonts/local-fonts.ts';
import { readEntries } from './package-entries.ts';
import { repairPackage, scanDocument } from './prepare-package.ts';
import type { ConvertMessage, PreparedInput } from './protocol.ts';
import { type Reservation, readReservation } from './reservation.ts';
import { type FileSignature, readSignatures } from './signatures.ts';

function fontsOfFile(bytes: Uint8Array, print: (line: string) => void): UserFont[] {
  try {
    return readEmbeddedFonts(bytes);
  } catch (error) {
    print(`the fonts of the document cannot be read: ${errorText(error)}`);
    return [];
  }
}

async function signaturesOfFile(bytes: Uint8Array, print: (line: string) => void): Promise<FileSignature[]> {
  try {
    return await readSignatures(bytes, print);
  } catch (error) {
    print(`the signatures of the document cannot be read: ${errorText(error)}`);
    return [];
  }
}

function reservationOfFile(bytes: Uint8Array): Reservation | null {
  try {
    return readReservation(bytes);
  } catch {
    // Whatever is damaged, the conversion says.
    return null;
  }
}

function hasMacros(bytes: Uint8Array): boolean {
  try {
    // Newer files tell by the names of their parts.
    if (!CompoundFile.isCompound(bytes))
      return readEntries(bytes)?.some(({ name }) => name.endsWith('/vbaProject.bin')) === true;
    const file = new CompoundFile(bytes);
    const isPresentation = file.find('PowerPoint Document') !== undefined;
    const macros = isPresentation ? macrosOfPresentation(new PresentationFile(bytes, () => undefined)) : macrosOf(file);
    return macros !== undefined;
  } catch {
    // Whatever is damaged, the conversion says.
    return false;
  }
}

/** A small picture of the document, which nobody misses. */
const isLook = /thumbnail/i;

const noEnd = 'the end of the file is missing or damaged';

/** A file whose end is lost or wrong, made of what is left of it; any other as it is. */
export function salvagePackage(input: Uint8Array): { bytes: Uint8Array; losses: string[] } {
  const older = salvageCompound(input);
  if (older) return { bytes: older, losses: [noEnd] };
  const salvaged = salvageArchive(input);
  if (!salvaged) return { bytes: input, losses: [] };
  const { archive, damaged } = salvaged;
  archive.packPlain();
  const losses = new Set(damaged.filter((name) => !isLook.test(name)).map((name) => tellOfPart(name, 'endsEarly')));
  return { bytes: archive.save(), losses: [noEnd, ...losses] };
}

/** The files that are signed so. Others can hold one of them, and show something else. */
const isSigned = /\.(doc|xls|ppt)[xm]$/;

/** Mends a file from outside, and reads what else of it the viewer needs: nobody unpacks such a file on the page. */
export async function prepareInput(
  input: Uint8Array,
  name: string,
  { fonts: wantsFonts, hasUserFonts }: NonNullable<ConvertMessage['prepare']>,
  print: (line: string) => void,
): Promise<Omit<PreparedInput, 'file' | 'standIns'> & { bytes: Uint8Array<ArrayBuffer> | null }> {
  const { bytes: whole, losses } = salvagePackage(input);
  const { bytes, hasAliases } = repairPackage(whole);
  const fonts = wantsFonts ? fontsOfFile(bytes, print) : [];
  const scan = wantsFonts && (hasUserFonts || fonts.length > 0) ? scanDocument(bytes) : null;
  const signatures = isSigned.test(name) ? await signaturesOfFile(input, print) : [];
  return {
    bytes: bytes === input ? null : ownBytes(bytes),
    hasAliases,
    fonts,
    scan,
    signatures,
    reservation: reservationOfFile(whole),
    losses,
    hasMacros: hasMacros(whole),
  };
}
