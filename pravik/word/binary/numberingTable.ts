/*
 * Reads and writes the numbering of a document: definitions with their levels, the lists that
 * point to them, and pictures used as bullets. readNumberingTable adds definitions as they come,
 * puts lists aside until the whole table is through, then gives levels their pictures and lets the
 * result resolve the numbers. writeNumberingTable numbers the definitions by position, and the
 * lists refer to that position. Items that are not taken apart stay as bytes with their owner and
 * are written back. The numbers of pictures from the file live in such bytes, so new pictures must
 * get numbers that don't collide with them.
 */
import { c_oSerRunType } from '../../common/base/codes/binary/documentBinary.ts';
import { c_oSerNumTypes as T } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat } from '../../common/base/codes/numberingFormats.ts';
import { inOneOrder } from '../../common/base/ids/inOneOrder.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import type { CBlipFill } from '../../common/format/fills/CBlipFill.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { CAbstractNum } from '../numbering/CAbstractNum.ts';
import { CLvlOverride } from '../numbering/CLvlOverride.ts';
import { CNum } from '../numbering/CNum.ts';
import type { CNumbering } from '../numbering/CNumbering.ts';
import { CNumberingLvl } from '../numbering/CNumberingLvl.ts';
import { CNumberingLvlLegacy } from '../numbering/CNumberingLvlLegacy.ts';
import { isListLevel } from '../numbering/LevelEditor.ts';
import { CNumberingLvlTextNum, CNumberingLvlTextString, type LvlTextElement } from '../numbering/levelText.ts';
import type { CStyles } from '../styles/CStyles.ts';
import { alignment } from './alignmentItem.ts';
import type { DocSaveParams } from './DocSaveParams.ts';
import { readDrawing, writeDrawing } from './drawingItems.ts';
import {
  byte,
  flag,
  type ItemField,
  type ItemInput,
  ItemList,
  type ItemOutput,
  inner,
  long,
  onlyOn,
  part,
} from './ItemList.ts';
import { numberFormat } from './numberFormatItem.ts';
import { paragraphItems } from './paragraphItems.ts';
import { styleName, textItems } from './textItems.ts';

/** Pictures that nobody refers to may stand in the file as well. */
const firstNewPicture = 100;
/** In millimetres: 9 points, as files have them. */
const pictureSize = 3.175;

/**
 * Indent and Space are both longs in the file, but Space is held without a sign in memory.
 */
const legacy = new ItemList<CNumberingLvlLegacy>(items, [
  flag<CNumberingLvlLegacy>(T.Legacy, 'Legacy'),
  long<CNumberingLvlLegacy>(T.LegacyIndent, 'Indent'),
  {
    items: [T.LegacySpace],
    read({ stream }, into) {
      // The shift makes the signed number unsigned: -1 becomes 4294967295.
      into.Space = stream.GetLong() >>> 0;
    },
    write({ memory }, framing, { Space }) {
      // The reverse of the shift in reading: 4294967295 goes out as -1 again.
      if (Space !== undefined) framing.long(memory, T.LegacySpace, Space | 0);
    },
  },
]);

/** The letters of a label, and the places where the numbers of levels stand. */
const labelText: ItemField<CNumberingLvl> = {
  items: [T.lvl_LvlText],
  // Fills the array that the level already has. A bracket, the number of level 0 and another
  // bracket become three elements.
  read({ stream }, { LvlText }, _item, length) {
    // In a damaged file it can stand there twice.
    LvlText.length = 0;
    // A text item may hold several letters and is split into one element for each. The loop goes
    // by code points, so a character of two code units stays whole.
    items.read(stream, length, (item, size) => {
      if (item === T.lvl_LvlTextItemNum) LvlText.push(new CNumberingLvlTextNum(stream.GetUChar()));
      else if (item === T.lvl_LvlTextItemText)
        for (const letter of stream.GetString2LE(size)) LvlText.push(new CNumberingLvlTextString(letter));
    });
  },
  // Pieces are not joined again: each letter becomes a text item of its own, and the order of the
  // items is the order of the label.
  write({ memory }, framing, { LvlText }) {
    const mark = framing.open(memory, T.lvl_LvlText);
    for (const piece of LvlText as readonly LvlTextElement[]) {
      if (piece.IsText()) items.text(memory, T.lvl_LvlTextItemText, String(piece.GetValue()));
      else items.byte(memory, T.lvl_LvlTextItemNum, Number(piece.GetValue()));
    }
    closeItem(memory, mark);
  },
};

/**
 * T.lvl_Ilvl is left to readLevel and writeLevel, as the place belongs to the array and not to the
 * level. T.lvl_PicBulletId has no field here; hasNewPicture and placePicture look for it among the
 * kept items.
 */
const levelItems = new ItemList<CNumberingLvl>(
  properties,
  [
    long<CNumberingLvl>(T.lvl_Start, 'Start'),
    numberFormat<CNumberingLvl>(
      T.lvl_Format,
      ({ Format }) => Format,
      (level, format) => level.SetFormat(format),
    ),
    {
      items: [T.lvl_Restart],
      read({ stream }, into) {
        into.Restart = stream.GetLong();
      },
      // A negative Restart leaves the item out, while 0 is a value of its own and is written.
      write({ memory }, framing, { Restart }) {
        if (Restart >= 0) framing.long(memory, T.lvl_Restart, Restart);
      },
    },
    styleName<CNumberingLvl>(T.lvl_PStyle, 'PStyle'),
    onlyOn<CNumberingLvl>(T.lvl_IsLgl, 'IsLgl'),
    byte<CNumberingLvl>(T.lvl_Suff, 'Suff'),
    labelText,
    inner<CNumberingLvl, CNumberingLvlLegacy>(T.lvl_Legacy, 'Legacy', legacy, () => new CNumberingLvlLegacy()),
    alignment<CNumberingLvl>('byte', T.lvl_Jc, 'Jc'),
    part<CNumberingLvl, CParaPr>(T.lvl_ParaPr, ({ ParaPr }) => ParaPr, paragraphItems),
    part<CNumberingLvl, CTextPr>(T.lvl_TextPr, ({ TextPr }) => TextPr, textItems),
  ],
  { elsewhere: [T.lvl_Ilvl] },
);

/** The numbers of the pictures that somebody has put in the place of bullets. */
type NewPictures = ReadonlyMap<string, number>;

/** A picture that came with the file has its number there. */
const hasNewPicture = (level: CNumberingLvl): boolean =>
  level.IsImageBullet() && !keptOf(level).some(({ item }) => item === T.lvl_PicBulletId);

/** A level that does not name its place has the one where it stands. */
function readLevel(input: ItemInput, length: number, place = 0): { level: CNumberingLvl; index: number } {
  // Goes through the items twice: once to fill the level, and once to learn its place and which
  // items were there at all. The second is needed because a new level has values of its own, so a
  // missing item can't be told from the result.
  const { stream } = input;
  const start = stream.cur;
  const level = levelItems.read(input, length, new CNumberingLvl());
  let index = place;
  let [hasStart, hasFormat] = [false, false];
  stream.Seek2(start);
  properties.read(stream, length, (item) => {
    if (item === T.lvl_Ilvl) index = stream.GetLong();
    else if (item === T.lvl_Start) hasStart = true;
    else if (item === T.lvl_Format) hasFormat = true;
  });
  // Comes before the check of Start, so that IsBulleted is asked of a level whose format is
  // settled. A level with neither item ends up decimal and starts at 0; a bullet without a start
  // keeps the one it was made with.
  if (!hasFormat) level.SetFormat(c_oKweNumberingFormat.Decimal);
  // Files count from 0 where they don't say from what.
  if (!hasStart && !level.IsBulleted()) level.Start = 0;
  return { level, index };
}

/**
 * The index comes from the caller, since the level doesn't know its place.
 */
function writeLevel(out: ItemOutput, level: CNumberingLvl, index: number, pictures: NewPictures): void {
  const mark = items.open(out.memory, T.Lvl);
  properties.long(out.memory, T.lvl_Ilvl, index);
  levelItems.write(out, level);
  // Written here for new pictures alone. A level from the file has its picture number among the
  // kept items, and a second one would contradict it.
  const picture = hasNewPicture(level) ? pictures.get(level.GetImage()!) : undefined;
  if (picture !== undefined) properties.long(out.memory, T.lvl_PicBulletId, picture);
  closeItem(out.memory, mark);
}

/** The numbering style that a definition makes, or whose list it is. */
const link = (item: number, name: 'StyleLink' | 'NumStyleLink'): ItemField<CAbstractNum> => ({
  items: [item],
  // The file names a style by its own id, which is exchanged for the one in the document;
  // fileStyleId does the reverse when writing.
  read({ stream, result }, into, _item, length) {
    into[name] = result.styleId(stream.GetString2LE(length));
  },
  write({ memory, params }, framing, { [name]: style }) {
    if (style) framing.text(memory, item, params.fileStyleId(style));
  },
});

/** What a definition is, without its levels. */
const abstractItems = new ItemList<CAbstractNum>(
  items,
  [
    {
      ...long<CAbstractNum>(T.Nsid, 'nsid'),
      // Reading goes through the setter, while writing stays as `long` has it.
      read: ({ stream }, into) => into.SetNsid(stream.GetLong()),
    },
    byte<CAbstractNum>(T.AbstractNum_Type, 'MultiLvlType'),
    link(T.StyleLink, 'StyleLink'),
    link(T.NumStyleLink, 'NumStyleLink'),
  ],
  { elsewhere: [T.AbstractNum_Id, T.AbstractNum_Lvls] },
);

function readAbstract(input: ItemInput, length: number): { abstractNum: CAbstractNum; id: number } {
  const { stream } = input;
  const start = stream.cur;
  const abstractNum = abstractItems.read(input, length, new CAbstractNum());
  // A copy of the levels that the definition was made with, taken before those of the file replace
  // some of them.
  const usual = [...abstractNum.Lvl];
  let id = -1;
  let place = -1;
  stream.Seek2(start);
  items.read(stream, length, (item, size) => {
    if (item === T.AbstractNum_Id) id = stream.GetLong();
    else if (item === T.AbstractNum_Lvls)
      items.read(stream, size, (part, inner) => {
        // Counted before the check of the kind, so an item that is no level still takes up a place
        // and the levels behind it keep theirs.
        place++;
        if (part !== T.Lvl) return;
        const { level, index } = readLevel(input, inner, place);
        // A level whose index is outside the list is read but not stored.
        if (isListLevel(index)) abstractNum.Lvl[index] = level;
      });
  });
  // Compared by identity: what is still the original object was not in the file. If the file has
  // levels 0 and 1, the others are offered, and writeAbstract leaves them out while nothing uses
  // them.
  abstractNum.offered = abstractNum.Lvl.filter((level) => usual.includes(level));
  return { abstractNum, id };
}

function writeAbstract(
  out: ItemOutput,
  abstractNum: CAbstractNum,
  id: number,
  usedLevels: number,
  pictures: NewPictures,
): void {
  // The id is the position that writeNumberingTable gives, not the one the definition had when it
  // was read.
  const { memory } = out;
  const mark = items.open(memory, T.AbstractNum);
  items.long(memory, T.AbstractNum_Id, id);
  abstractItems.write(out, abstractNum);
  const levels = items.open(memory, T.AbstractNum_Lvls);
  // With a link to a numbering style the item for levels stays empty, since they belong to that
  // style. Otherwise, with usedLevels at 3, levels 0 to 2 are written in any case, and level 5
  // only if it is no longer the offered one.
  if (!abstractNum.NumStyleLink)
    for (const [index, level] of abstractNum.Lvl.entries())
      if (index < usedLevels || !abstractNum.offered.includes(level)) writeLevel(out, level, index, pictures);
  closeItem(memory, levels);
  closeItem(memory, mark);
}

function readList(input: ItemInput, length: number, numbering: CNumbering, abstracts: Map<number, CAbstractNum>): void {
  const { stream, result } = input;
  // Overrides wait, because the list they belong to can be made only when its number and
  // definition are known, and those may stand behind them.
  const overrides: { start: number; length: number }[] = [];
  // Holds the kept items until there is a list to give them to.
  const own = {};
  let number: number | null = null;
  let abstractId = -1;
  const keep = (item: number, size: number): void =>
    keepItem(own, item, stream.data.slice(stream.cur, stream.cur + size));
  const take = (item: number, size: number): void => {
    if (item === T.Num_NumId) number = stream.GetLong();
    else if (item === T.Num_ANumId) abstractId = stream.GetLong();
    else if (item === T.Num_LvlOverride) overrides.push({ start: stream.cur, length: size });
    else keep(item, size);
  };
  properties.read(stream, length, take, keep);
  // Remembered, because reading the overrides jumps back into the item.
  const end = stream.cur;
  // A list whose definition is not in the table is dropped as well.
  const abstractNum = abstracts.get(abstractId);
  // Without its number nothing can refer to it.
  if (abstractNum && number !== null) {
    const num = new CNum(numbering, abstractNum.Id);
    num.kept = keptOf(own);
    num.FileNumber = number;
    numbering.AddNum(num);
    // Joins the number in the file to the id in the document; resolveNumbers is called once these
    // are filled in.
    result.numbers.set(number, num.Id);
    for (const { start, length: size } of overrides) {
      stream.Seek2(start);
      // Place, first number and level may come in any order, so they are gathered before the
      // override is set. The place is taken from here, and the one readLevel returns is ignored.
      let index = -1;
      let first: number | null = null;
      let level: CNumberingLvl | null = null;
      items.read(stream, size, (item, inner) => {
        if (item === T.ILvl) index = stream.GetLong();
        else if (item === T.StartOverride) first = stream.GetLong();
        else if (item === T.Lvl) level = readLevel(input, inner).level;
      });
      num.SetLvlOverride(level, index, first);
    }
  }
  // Leaves the stream behind the list, wherever the last override ended.
  stream.Seek2(end);
}

function writeList(out: ItemOutput, num: CNum, abstractId: number, pictures: NewPictures): void {
  const { memory, params } = out;
  const mark = items.open(memory, T.Num);
  // The number comes from params, since paragraphs must name the list by the same one.
  properties.long(memory, T.Num_NumId, params.numberOf(num.Id));
  properties.long(memory, T.Num_ANumId, abstractId);
  for (const override of num.LvlOverride) {
    // The array may have gaps where a level is not overridden.
    if (!(override instanceof CLvlOverride)) continue;
    const one = properties.open(memory, T.Num_LvlOverride);
    items.long(memory, T.ILvl, override.Lvl);
    // A negative start means that the override changes the level alone; 0 is written.
    if (override.StartOverride >= 0) items.long(memory, T.StartOverride, override.StartOverride);
    if (override.NumberingLvl) writeLevel(out, override.NumberingLvl, override.Lvl, pictures);
    closeItem(memory, one);
  }
  for (const { item, bytes } of keptOf(num)) properties.bytes(memory, item, bytes);
  closeItem(memory, mark);
}

/**
 * Little-endian: the bytes 2C 01 00 00 give 300. The offset matters, as the bytes may be a view
 * into a larger buffer.
 */
const numberIn = (bytes: Uint8Array): number => new DataView(bytes.buffer, bytes.byteOffset).getInt32(0, true);

/** The pictures that stand for bullets, by their numbers. Their items go back into the file as they came. */
function readPictures(input: ItemInput, length: number): Map<number, string> {
  const { stream, result } = input;
  const pictures = new Map<number, string>();
  // readDrawing needs a paragraph as owner. Without a document there is none, and the levels are
  // left without images, while the kept table still goes back.
  const owner = result.logicDocument?.createParagraph();
  if (!owner) return pictures;
  items.read(stream, length, (bullet, size) => {
    if (bullet !== T.PicBullet) return;
    let id = -1;
    let picture: string | null | undefined;
    items.read(stream, size, (item, inner) => {
      if (item === T.PicBullet_Id) id = stream.GetLong();
      else if (item === T.PicBullet_Drawing)
        items.read(stream, inner, (part, rest) => {
          if (part !== c_oSerRunType.pptxDrawing) return;
          const object = readDrawing(input, rest, owner)?.GraphicObj as { blipFill?: CBlipFill | null } | undefined;
          picture = object?.blipFill?.RasterImageId;
        });
    });
    // A bullet whose drawing holds no image is not entered, so placePicture gives null to the
    // levels that name it.
    if (picture) pictures.set(id, picture);
  });
  return pictures;
}

/**
 * Levels stand in two places, in definitions and in the overrides of lists; gaps and overrides
 * without a level add nothing.
 */
const levelsOf = (numbering: Pick<CNumbering, 'AbstractNum' | 'Num'>): CNumberingLvl[] => {
  const own = Object.values(numbering.Num).flatMap(({ LvlOverride }) => LvlOverride);
  const levels = Object.values(numbering.AbstractNum).flatMap(({ Lvl }) => Lvl);
  return [...levels, ...own.flatMap((override) => override?.NumberingLvl ?? [])];
};

/** Numbers that no picture of the file has. */
function newPicturesOf(numbering: Pick<CNumbering, 'AbstractNum' | 'Num'>): NewPictures {
  const levels = levelsOf(numbering);
  // Takes the numbers that levels name, as found in their kept bytes.
  const known = levels.flatMap((level) =>
    keptOf(level).flatMap(({ item, bytes }) => (item === T.lvl_PicBulletId ? numberIn(bytes) : [])),
  );
  // A set, so that levels with the same image share one number and one picture in the file.
  const images = new Set(levels.filter(hasNewPicture).map((level) => level.GetImage()!));
  // One more than the highest known number, but at least 100. With 3 known, new pictures start at
  // 100; with 3 and 120 they start at 121, and two images get 121 and 122.
  const first = Math.max(firstNewPicture, ...known.map((id) => id + 1));
  return new Map([...images].map((image, index) => [image, first + index]));
}

/** Those that came with the file go back as they came, and the new ones behind them. */
function writePictures(out: ItemOutput, known: Uint8Array | undefined, pictures: NewPictures): void {
  const { memory } = out;
  // Without old or new pictures the table is left out entirely.
  if (!known && !pictures.size) return;
  const mark = items.open(memory, T.PicBullets);
  // The kept bytes are the content of the table, complete items already, so they are copied
  // without a frame of their own.
  if (known) memory.WriteBuffer(known, 0, known.length);
  for (const [image, id] of pictures) {
    const bullet = items.open(memory, T.PicBullet);
    items.long(memory, T.PicBullet_Id, id);
    const content = items.open(memory, T.PicBullet_Drawing);
    writeDrawing(out, makePicture(image));
    closeItem(memory, content);
    closeItem(memory, bullet);
  }
  closeItem(memory, mark);
}

/** The pictures are made for the file alone. */
const makePicture = (image: string): ParaDrawing =>
  ExecuteNoHistory(
    () => {
      const drawing = new ParaDrawing(pictureSize, pictureSize, null, null, null);
      const picture = createImage(image, 0, 0, pictureSize, pictureSize);
      picture.setParent(drawing);
      drawing.Set_GraphicObject(picture);
      return drawing;
    },
    undefined,
    [],
  );

/** The level names its picture by a number that goes back into the file as it came. */
function placePicture(level: CNumberingLvl, pictures: ReadonlyMap<number, string>): void {
  // A level that names no picture is left as it is. One whose number has no image gets null.
  const bytes = keptOf(level).find(({ item }) => item === T.lvl_PicBulletId)?.bytes;
  if (bytes) level.SetImage(pictures.get(numberIn(bytes)) ?? null);
}

/** Reads the lists of a document. Paragraphs and styles that named them before get their ids. */
export function readNumberingTable(input: ItemInput, length: number, numbering: CNumbering): void {
  const { stream, result } = input;
  const abstracts = new Map<number, CAbstractNum>();
  // Lists wait until the table is through, because they may stand before the definitions they
  // need.
  const lists: { start: number; length: number }[] = [];
  const keep = (item: number, size: number): void =>
    keepItem(numbering, item, stream.data.slice(stream.cur, stream.cur + size));
  let pictures: ReadonlyMap<number, string> = new Map();
  const take = (table: number, size: number): void => {
    // Must come before reading, which moves the stream on. The table of pictures is both kept and
    // read: its bytes go back into the file, and its images are shown on the levels.
    if (table !== T.AbstractNums && table !== T.Nums) keep(table, size);
    if (table === T.PicBullets) {
      pictures = readPictures(input, size);
      return;
    }
    items.read(stream, size, (item, inner) => {
      if (table === T.AbstractNums && item === T.AbstractNum) {
        const { abstractNum, id } = readAbstract(input, inner);
        numbering.AddAbstractNum(abstractNum);
        abstracts.set(id, abstractNum);
      } else if (table === T.Nums && item === T.Num) lists.push({ start: stream.cur, length: inner });
    });
  };
  items.read(stream, length, take, keep);
  // The jumps to the lists end here again, so that the caller goes on behind the table.
  const end = stream.cur;
  for (const { start, length: size } of lists) {
    stream.Seek2(start);
    readList(input, size, numbering, abstracts);
  }
  stream.Seek2(end);
  // Done after the lists, because the levels of overrides exist only then, and because the
  // pictures may stand last in the table.
  for (const level of levelsOf(numbering)) placePicture(level, pictures);
  result.resolveNumbers();
}

/** Lists that the file had stay; of the new ones those that something is in, since others were taken back. */
export const isListWritten = ({ numbers }: DocSaveParams, styles: CStyles | null): ((num: CNum) => boolean) => {
  // A new list may be named by a style alone, so styles are asked besides the numbers in params. A
  // list from the file is known by the FileNumber that readList gave it.
  const ofStyles = new Set(Object.values(styles?.Style ?? {}).map(({ ParaPr }) => ParaPr.NumPr?.NumId));
  return ({ Id, FileNumber }) => FileNumber !== undefined || numbers.has(Id) || ofStyles.has(Id);
};

export function writeNumberingTable(
  out: ItemOutput,
  numbering: Pick<CNumbering, 'AbstractNum' | 'Num'>,
  isWritten: (num: CNum) => boolean = () => true,
): void {
  const { memory } = out;
  const all = inOneOrder(Object.values(numbering.Num));
  const lists = all.filter(isWritten);
  const used = new Set(lists.map(({ AbstractNumId }) => AbstractNumId));
  // Definitions that are named by left-out lists alone go with them. One that no list names at all
  // stays, as it is not in this set.
  const unused = new Set(all.map(({ AbstractNumId }) => AbstractNumId).filter((id) => !used.has(id)));
  const abstracts = inOneOrder(Object.values(numbering.AbstractNum)).filter(({ Id }) => !unused.has(Id));
  // The highest count among the written lists of a definition: lists that use 2 and 5 levels give
  // 5, and a definition without lists gives 0.
  const usedLevels = ({ Id }: CAbstractNum): number =>
    Math.max(0, ...lists.map((num) => (num.AbstractNumId === Id ? (out.params.usedLevels.get(num.Id) ?? 0) : 0)));
  // Worked out before any level is written, since definitions and overrides both need the numbers,
  // while the pictures themselves follow last.
  const pictures = newPicturesOf(numbering);
  const definitions = items.open(memory, T.AbstractNums);
  for (const [id, abstractNum] of abstracts.entries())
    writeAbstract(out, abstractNum, id, usedLevels(abstractNum), pictures);
  closeItem(memory, definitions);
  const instances = items.open(memory, T.Nums);
  for (const num of lists) {
    // The position in the same array that numbered the definitions above, so the array must not
    // change in between. A list whose definition is not there is skipped.
    const id = abstracts.findIndex(({ Id }) => Id === num.AbstractNumId);
    if (id >= 0) writeList(out, num, id, pictures);
  }
  closeItem(memory, instances);
  // The kept pictures are passed over here and go to writePictures, so that old and new ones stand
  // in one table.
  for (const { item, bytes } of keptOf(numbering)) if (item !== T.PicBullets) items.bytes(memory, item, bytes);
  writePictures(out, keptOf(numbering).find(({ item }) => item === T.PicBullets)?.bytes, pictures);
}
