import type { CompoundFolder } from '../compound/writeCompoundFile.ts';
import { fourBytes, joined } from './passwordHash.ts';

// Says in an encrypted file how what lies in it was changed. It is the same in every file.

/** A text behind its length, filled up to whole numbers. */
function sized(text: string): Uint8Array {
  const letters = new Uint8Array(Uint16Array.from(text, (letter) => letter.charCodeAt(0)).buffer);
  return joined(fourBytes(letters.length), letters, new Uint8Array(-letters.length & 3));
}

/** A record behind its length, which counts itself. */
const record = (...parts: readonly Uint8Array[]): Uint8Array => {
  const content = joined(...parts);
  return joined(fourBytes(content.length + 4), content);
};

/** Who reads, changes and writes it must know this version. */
const versions = joined(fourBytes(1), fourBytes(1), fourBytes(1));
const [space, transform] = ['StrongEncryptionDataSpace', 'StrongEncryptionTransform'];

export const dataSpaces = (): CompoundFolder => ({
  Version: joined(sized('Microsoft.Container.DataSpaces'), versions),
  DataSpaceMap: joined(
    fourBytes(8),
    fourBytes(1),
    record(fourBytes(1), fourBytes(0), sized('EncryptedPackage'), sized(space)),
  ),
  DataSpaceInfo: { [space]: joined(fourBytes(8), fourBytes(1), sized(transform)) },
  TransformInfo: {
    [transform]: {
      '\u0006Primary': joined(
        record(fourBytes(1), sized('{FF9A3F03-56EF-4613-BDD5-5A41C1D07246}')),
        sized('Microsoft.Container.EncryptionTransform'),
        versions,
        fourBytes(0),
        fourBytes(0),
        fourBytes(0),
        fourBytes(4),
      ),
    },
  },
});
