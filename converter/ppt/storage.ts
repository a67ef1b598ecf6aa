import { unzlibSync } from 'fflate';
import { CompoundFile } from '../compound/CompoundFile.ts';
import { describeModules } from '../compound/vbaModules.ts';
import { Rec } from './codes.ts';
import type { PresentationFile } from './PresentationFile.ts';

/** A file within a presentation, which may be packed; nothing where it is lost or damaged. */
export function storedFile(file: PresentationFile, persistId: number): Uint8Array | undefined {
  const record = file.get(persistId);
  if (record?.type !== Rec.objectData) return undefined;
  try {
    const bytes = record.instance === 1 ? unzlibSync(record.data.subarray(4)) : record.data;
    return CompoundFile.isCompound(bytes) ? bytes : undefined;
  } catch {
    // A damaged object leaves its picture behind.
    return undefined;
  }
}

/** The macros of a presentation as newer ones have them; nothing where no module says anything. */
export function macrosOfPresentation(file: PresentationFile): Uint8Array | undefined {
  const about = file.document.child(Rec.list)?.child(Rec.macros)?.child(Rec.macrosAtom)?.reader();
  const project = about && storedFile(file, about.u32());
  return project && describeModules(project) ? project : undefined;
}
