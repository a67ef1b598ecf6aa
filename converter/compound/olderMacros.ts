import type { TargetLinks } from '../binary/state.ts';
import type { TargetPackage } from '../package/TargetPackage.ts';
import type { CompoundFile } from './CompoundFile.ts';
import { folderAsFile } from './embeddedFile.ts';
import { describeModules } from './vbaModules.ts';

/** Where texts and workbooks of the older formats keep their macros. */
const folders = ['Macros', '_VBA_PROJECT_CUR'];
const relationType = 'http://schemas.microsoft.com/office/2006/relationships/vbaProject';

/** The macros of an older text or workbook as newer ones have them; nothing where no module says anything. */
export function macrosOf(file: Pick<CompoundFile, 'find'>): Uint8Array | undefined {
  for (const name of folders) {
    const folder = file.find(name);
    const project = folder?.isFolder ? folderAsFile(folder) : undefined;
    if (project && describeModules(project)) return project;
  }
  return undefined;
}

/** Keeps the macros of an older file beside the main part of a package, which says then that it has some. */
export function takeMacros(project: Uint8Array | undefined, target: TargetPackage, links: TargetLinks): void {
  if (!project) return;
  target.hasMacros = true;
  const filename = '/word/vbaProject.bin';
  links.add({ filename, contentType: 'application/vnd.ms-office.vbaProject', relationType }, () => project);
}
