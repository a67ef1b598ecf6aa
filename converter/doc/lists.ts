/*
 * Builds the w:numbering element from three byte tables: the lists, their levels, and the uses
 * that refer to lists by id. Levels vary in length and stand back to back without an index, so
 * each readLevel call returns where the next one starts, and a single wrong length would spoil all
 * that follow. Picture bullets are gathered in a shared PictureBullets while levels are read,
 * which is why their elements are added to the root last, though they stand first in it.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { type CharacterContext, readCharacterFormat } from './characterFormat.ts';
import { readParagraphFormat } from './paragraphFormat.ts';
import { eachProperty } from './sprms.ts';
import { numberFormat } from './values.ts';

const listSize = 28;
const useSize = 16;
const noStyle = 0xfff;

/**
 * The isOn function is left out because readLevel supplies its own, which answers false to
 * everything.
 */
type Context = Omit<CharacterContext, 'isOn'>;

/** The pictures that lists have in the place of numbers. Each gets a number when a level asks for it. */
export class PictureBullets {
  readonly elements: XmlElement[] = [];
  /**
   * Holds undefined for a place that gave no drawing, so the lookup must use has, and a failed
   * drawing is not tried again.
   */
  private readonly ids = new Map<number, number | undefined>();

  /** @param drawingOf makes the drawing at a place among all of these pictures */
  constructor(private readonly drawingOf: (place: number) => XmlElement | undefined) {}

  idOf(place: number): number | undefined {
    if (this.ids.has(place)) return this.ids.get(place);
    const drawing = this.drawingOf(place);
    // The id is the count before the push, so ids run 0, 1, 2 without gaps, and a place without a
    // drawing uses none up.
    const id = drawing && this.elements.length;
    if (drawing) this.elements.push(xml('w:numPicBullet', { 'w:numPicBulletId': id }, drawing));
    this.ids.set(place, id);
    return id;
  }
}

/** Reads the level at a place, and tells where the next begins. */
function readLevel(
  bytes: Bytes,
  at: number,
  level: number,
  context: Context,
  bullets: PictureBullets,
  style: string | undefined,
) {
  // A level is 28 fixed bytes, then paragraph properties, character properties, a letter count and
  // the text. With 8 and 6 bytes of properties and 2 letters, the text part starts at + 42 and the
  // next level at + 48.
  const flags = bytes.u8(at + 5);
  const lettersLength = bytes.u8(at + 24);
  const paragraphLength = bytes.u8(at + 25);
  const paragraph = bytes.part(at + listSize, paragraphLength);
  const letters = bytes.part(at + listSize + paragraphLength, lettersLength);
  const textAt = at + listSize + paragraphLength + lettersLength;
  const length = bytes.u16(textAt);
  // The numbers of levels stand among the letters.
  const text = Array.from(bytes.letters(textAt + 2, length), (letter) =>
    letter < '\t' ? `%${letter.charCodeAt(0) + 1}` : letter,
  ).join('');
  // Counts only when flag 8 is set. At level 2 a limit of 1 is kept, while 2 or more becomes 0,
  // which means that the level never restarts.
  const restartLimit = bytes.u8(at + 26);
  const { properties, pictureBullet } = readCharacterFormat([letters], { ...context, isOn: () => false });
  // Compared with undefined and not by truth, since 0 is a valid place and a valid id.
  const picture = pictureBullet === undefined ? undefined : bullets.idOf(pictureBullet);
  const element = xml(
    'w:lvl',
    { 'w:ilvl': level },
    xml('w:start', { 'w:val': bytes.i32(at) }),
    xml('w:numFmt', { 'w:val': numberFormat(bytes.u8(at + 4)) }),
    flags & 8 ? xml('w:lvlRestart', { 'w:val': restartLimit < level ? restartLimit : 0 }) : undefined,
    style ? xml('w:pStyle', { 'w:val': style }) : undefined,
    flags & 4 ? xml('w:isLgl') : undefined,
    xml('w:suff', { 'w:val': ['tab', 'space', 'nothing'][bytes.u8(at + 15)] ?? 'tab' }),
    xml('w:lvlText', { 'w:val': text }),
    picture === undefined ? undefined : xml('w:lvlPicBulletId', { 'w:val': picture }),
    xml('w:lvlJc', { 'w:val': ['left', 'center', 'right'][flags & 3] ?? 'left' }),
    readParagraphFormat(undefined, (take) => eachProperty(paragraph, take)).properties,
    properties,
  );
  return { element, next: textAt + 2 + length * 2 };
}

/** The lists of a document, and the uses that its paragraphs make of them. */
export function readLists(
  table: Bytes,
  levels: Bytes,
  uses: Bytes,
  context: Context,
  bullets: PictureBullets,
): XmlElement {
  const root = xml('w:numbering');
  const numbers = new Map<number, number>();
  // The stated count is capped by the records that fit in the table, so a false count cannot lead
  // past its end.
  const count = Math.min(table.u16(0), Math.floor((table.length - 2) / listSize));
  let at = 0;
  for (let i = 0; i < count; i++) {
    const list = table.part(2 + i * listSize, listSize);
    const id = list.u32(0);
    numbers.set(id, i);
    // Decides the number of levels to read, one or nine, as well as the type written.
    const isSimple = (list.u8(26) & 1) !== 0;
    const element = xml(
      'w:abstractNum',
      { 'w:abstractNumId': i },
      xml('w:nsid', { 'w:val': id.toString(16).padStart(8, '0').toUpperCase() }),
      xml('w:multiLevelType', {
        'w:val': isSimple ? 'singleLevel' : list.u8(26) & 16 ? 'hybridMultilevel' : 'multilevel',
      }),
    );
    for (let level = 0; level < (isSimple ? 1 : 9) && at < levels.length; level++) {
      const style = list.u16(8 + level * 2);
      const styleId = style === noStyle ? undefined : context.styleId(style);
      const found = readLevel(levels, at, level, context, bullets, styleId);
      element.children.push(found.element);
      // The position carries over from one list to the next; it is not reset.
      at = found.next;
    }
    root.children.push(element);
  }
  const useCount = Math.min(uses.u32(0), Math.floor((uses.length - 4) / useSize));
  // The changes of all uses follow the last fixed record, in the order of the uses.
  let changesAt = 4 + useCount * useSize;
  for (let i = 0; i < useCount; i++) {
    const use = uses.part(4 + i * useSize, useSize);
    const changes: XmlElement[] = [];
    // Four bytes precede the changes of each use, even where it has none.
    changesAt += 4;
    for (let change = 0; change < use.u8(12) && changesAt < uses.length; change++) {
      // Flags of 0x32 mean level 2, with a new start (16) and a whole level (32) that follows
      // these eight bytes.
      const flags = uses.u32(changesAt + 4);
      const level = flags & 15;
      const override = xml('w:lvlOverride', { 'w:ilvl': level });
      if (flags & 16) override.children.push(xml('w:startOverride', { 'w:val': uses.i32(changesAt) }));
      changesAt += 8;
      if (flags & 32) {
        const found = readLevel(uses, changesAt, level, context, bullets, undefined);
        override.children.push(found.element);
        changesAt = found.next;
      }
      changes.push(override);
    }
    const list = numbers.get(use.u32(0));
    // Skipped only now, as the changes of a use with an unknown list must still be passed over.
    // Its number stays unused, so the other uses keep theirs.
    if (list === undefined) continue;
    const abstract = xml('w:abstractNumId', { 'w:val': list });
    root.children.push(xml('w:num', { 'w:numId': i + 1 }, abstract, changes));
  }
  root.children.unshift(...bullets.elements);
  return root;
}
