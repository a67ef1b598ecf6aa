import { CDocumentRenderer } from '#pravik/common/graphics/print/CDocumentRenderer.ts';
import { listCommands } from '#pravik/common/graphics/print/commandStream.ts';
import type { CPresentation } from '#pravik/slide/model/CPresentation.ts';

/** Of several places and colours, only the last ones count before something is drawn there: when they are others than before. */
function withoutIdle(lines: readonly string[]): string[] {
  const waiting = new Map<string, string>();
  const now = new Map([['SetTransform', 'ctSetTransform 1 0 0 1 0 0']]);
  return lines.flatMap((line) => {
    const [, setting] = /^ct(PenColor|BrushColor1|SetTransform) /.exec(line) ?? [];
    if (setting) {
      waiting.set(setting, line);
      return [];
    }
    const isUsed = (name: string): boolean =>
      name === 'SetTransform' || (name === 'PenColor' ? /Draw|Stroke/ : /Draw|Fill/).test(line);
    const changed = [...waiting].filter(([name, value]) => isUsed(name) && !isAlike(value, now.get(name))).sort();
    for (const [name, value] of changed) now.set(name, value);
    return [...changed.map(([, value]) => value), line];
  });
}

/** What nobody sees, in millimetres. */
const unseen = 0.05;

/** Rounded places can leave an arc of no length where there was none. */
function isPoint(line: string, before = ''): boolean {
  if (!line.startsWith('ctPathCommandCurveTo ')) return false;
  const start = before.split(' ').slice(-2).map(Number);
  const places = line.split(' ').slice(1).map(Number);
  return places.every((place, at) => Math.abs(place - start[at % 2]!) < unseen);
}

/** What is printed but for the pictures of effects: whoever has painted a drawing without a canvas keeps none of them. */
export const printedIn = (stream: Uint8Array): string[] =>
  withoutIdle(listCommands(stream).filter((line) => !line.startsWith('ctDrawPixels ')));

/** What is drawn for each slide. Shadows have their outlines, for there is no canvas that could blur them. */
export function paintingsOf({ Slides, Width, Height }: CPresentation, shown = Slides): string[][] {
  const { document: page } = globalThis;
  Object.assign(globalThis, { document: undefined });
  try {
    return shown.map((slide) => {
      const renderer = new CDocumentRenderer();
      renderer.BeginPage(Width, Height);
      slide.draw(renderer, Width, Height);
      return withoutIdle(listCommands(renderer.Memory)).filter((line, at, all) => !isPoint(line, all[at - 1]));
    });
  } finally {
    globalThis.document = page;
  }
}

/** Files have lengths in whole units: what nobody sees may differ. */
export function isAlike(one: string, other = ''): boolean {
  if (one === other) return true;
  const [parts, others] = [one.split(' '), other.split(' ')];
  return (
    parts.length === others.length &&
    parts.every((part, at) => part === others[at] || Math.abs(Number(part) - Number(others[at])) < unseen)
  );
}
/** Tells the first slide that is drawn in another way. */
export function otherSlide(one: readonly string[][], other: readonly string[][]): string | undefined {
  if (one.length !== other.length) return `${one.length} slides, ${other.length}`;
  for (const [slide, lines] of one.entries()) {
    const others = other[slide]!;
    const at = lines.findIndex((line, index) => !isAlike(line, others[index]));
    if (at < 0 && lines.length === others.length) continue;
    const from = at < 0 ? lines.length : at;
    const some = (all: readonly string[]): string => all.slice(Math.max(0, from - 3), from + 6).join('\n');
    return `slide ${slide}\n${some(lines)}\n---\n${some(others)}`;
  }
  return undefined;
}
