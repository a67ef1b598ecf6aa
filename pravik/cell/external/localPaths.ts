/** What a program on the desktop around the editor tells of the open file. */
interface DesktopHost {
  IsLocalFile?(): boolean;
  LocalFileGetSourcePath?(): string;
}

const folds = /[/\\]/;
/** A drive, or what the address of a page begins with. */
const whole = /^[a-z][\w.+-]*:/i;

/** The path of a linked workbook. Beside a file of this computer, one that leads from there on becomes a whole one. */
export function completePathForLocalLinks(link: string): string {
  const { KweDesktopEditor: host } = globalThis as { KweDesktopEditor?: DesktopHost };
  if (!host?.LocalFileGetSourcePath || !host.IsLocalFile?.()) return link;
  const path = link.replace(/^file:\/\/\/?/, '');
  const folders = host.LocalFileGetSourcePath().split(folds).slice(0, -1);
  const [first] = folders;
  const parts = path.split(folds);
  if (first === undefined || whole.test(parts[0]!) || path.includes(first)) return path;
  return [...(path.startsWith('/') ? [first] : folders), ...parts.filter((part, index) => index > 0 || part)].join(
    '\\',
  );
}
