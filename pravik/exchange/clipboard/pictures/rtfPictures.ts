import { encodeBase64 } from '../../../common/base/codecs/Base64.ts';

// Word processors name the pictures of copied text by files that no page may read. The same text as RTF, which comes
// beside it, holds them.

const imageOfFile = /(<img\b[^>]*?\bsrc\s*=\s*)(?:"(file:[^"]*)"|'(file:[^']*)'|(file:[^\s>]*))/gi;

/** What stands in a group itself, not in those within it. */
function ownText(rtf: string, start: number): string {
  const braces = /[{}]/g;
  braces.lastIndex = start;
  let text = '';
  let from = start;
  let depth = 1;
  for (let found = braces.exec(rtf); found && depth > 0; found = depth > 0 ? braces.exec(rtf) : null) {
    if (depth === 1) text += rtf.slice(from, found.index);
    depth += found[0] === '{' ? 1 : -1;
    from = found.index + 1;
  }
  return text;
}

/** The pictures of a text in their order, as addresses; empty ones for kinds that browsers don't show. */
function picturesOf(rtf: string): string[] {
  const pictures: string[] = [];
  for (const { index, 0: start } of rtf.matchAll(/\{\\pict\b/g)) {
    // For readers that don't know the picture's kind, it comes once more in an older one.
    if (/\\nonshppict\s*$/.test(rtf.slice(Math.max(0, index - 20), index))) continue;
    const text = ownText(rtf, index + start.length);
    const kind = /\\(png|jpeg)blip/.exec(text)?.[1];
    const digits = kind && text.replace(/\\[a-z]+-?\d* ?|\s+/gi, '');
    if (!digits || /[^\da-f]/i.test(digits)) {
      pictures.push('');
      continue;
    }
    const bytes = new Uint8Array(digits.length >> 1);
    for (let at = 0; at < bytes.length; at++) bytes[at] = Number.parseInt(digits.substr(at * 2, 2), 16);
    pictures.push(`data:image/${kind};base64,${encodeBase64(bytes, 0, bytes.length, false)}`);
  }
  return pictures;
}

/** Gives pictures that are files elsewhere the contents that came with them, where it is clear which is which. */
export function withPicturesOfRtf(html: string, getRtf: () => string): string {
  const names = Array.from(html.matchAll(imageOfFile), ([, , double, single, plain]) => double ?? single ?? plain!);
  if (!names.length) return html;
  const pictures = picturesOf(getRtf());
  const files = [...new Set(names)];
  if (pictures.length !== names.length && pictures.length !== files.length) return html;
  let next = 0;
  return html.replace(imageOfFile, (all, start: string) => {
    const name = names[next]!;
    const picture = pictures[pictures.length === names.length ? next : files.indexOf(name)];
    next++;
    return picture ? `${start}"${picture}"` : all;
  });
}
