import type { EditorName } from '../core/Application.ts';

/** The kinds of files as the desktop host numbers them: each group follows its base. */
const FILE_DOCUMENT = 0x100;
const FILE_PRESENTATION = 0x200;
const FILE_SPREADSHEET = 0x300;
const FILE_CROSSPLATFORM = 0x400;
const FILE_DRAW = 0x500;

const groups: readonly [base: number, formats: readonly string[]][] = [
  [FILE_DOCUMENT, ['docx', 'doc', 'odt', 'rtf', 'txt', 'html', 'mht', 'epub', 'fb2', 'docm', 'dotx', 'dotm', 'ott']],
  [FILE_PRESENTATION, ['pptx', 'ppt', 'odp', 'ppsx', 'pptm', 'ppsm', 'potx', 'potm', 'otp']],
  [FILE_SPREADSHEET, ['xlsx', 'xls', 'ods', 'csv', 'xlsm', 'xltx', 'xltm', 'xlsb', 'ots']],
  [FILE_CROSSPLATFORM, ['pdf', 'pdfa', 'djvu', 'xps']],
  [FILE_DRAW, ['vsdx', 'vsdm', 'vstx', 'vstm', 'vssx', 'vssm']],
];

const formats = new Map(
  groups.flatMap(([base, names]) => names.map((name, index) => [base + 1 + index, name] as const)),
);

const shared: Partial<Record<EditorName, readonly string[]>> = {
  DE: ['pdf', 'pdfa', 'djvu'],
  SSE: ['xps'],
  PDFE: ['pdf', 'pdfa', 'djvu', 'xps'],
};
const ranges: Partial<Record<EditorName, readonly [above: number, upTo: number]>> = {
  DE: [FILE_DOCUMENT, FILE_PRESENTATION],
  PE: [FILE_PRESENTATION, FILE_SPREADSHEET],
  SSE: [FILE_SPREADSHEET, FILE_CROSSPLATFORM],
};

export const parseFileFormat = (code: number): string => formats.get(code) ?? '';

/** Whether an editor opens files of a kind. */
export function matchFileFormat(code: number, editor: EditorName | undefined): boolean {
  if (!editor) return false;
  const format = parseFileFormat(code);
  if (editor === 'VE') return code > FILE_DRAW && format !== '';
  const [above, upTo] = ranges[editor] ?? [0, 0];
  return (code > above && code <= upTo) || Boolean(shared[editor]?.includes(format));
}

/** A file that was opened before, as the host lists it. Character references stand for some characters of its path. */
export interface HostRecent {
  id: number;
  type: number;
  path: string;
}

export interface RecentFile {
  fileid?: number;
  type?: number;
  format?: string;
  title: string;
  url: string;
  folder?: string;
}

const named: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** Puts characters in the place of their references. What they make is text, whatever it looks like. */
export const decodeReferences = (text: string): string =>
  text.replace(/&(?:#x([\da-f]{1,6})|#(\d{1,7})|(amp|lt|gt|quot|apos));/gi, (reference, hex, decimal, name) => {
    if (name) return named[String(name).toLowerCase()]!;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : reference;
  });

/** The files of a list that the editor opens. */
export function parseRecents(
  list: readonly HostRecent[],
  editor: EditorName | undefined,
  isWindows: boolean,
): RecentFile[] {
  const namePattern = isWindows ? /[^\\/]+\.[a-z\d]+$/i : /[^/]+\.[a-z\d]+$/i;
  return list.flatMap(({ id, type, path }) => {
    if (!matchFileFormat(type, editor) || !namePattern.test(path)) return [];
    const url = decodeReferences(path);
    const title = namePattern.exec(url)?.[0];
    if (!title) return [];
    const folder = url.slice(0, Math.max(0, url.length - title.length - 1));
    return [{ fileid: id, type, format: parseFileFormat(type), title, url, folder }];
  });
}
