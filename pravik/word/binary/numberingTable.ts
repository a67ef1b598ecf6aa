import { c_oSerNumTypes as T } from '../../common/base/codes/documentProperties.ts';
import { items, properties } from '../../common/base/memory/itemFraming.ts';
import { CAbstractNum } from '../numbering/CAbstractNum.ts';
import { CNum } from '../numbering/CNum.ts';
import type { CNumbering } from '../numbering/CNumbering.ts';
import { CNumberingLvl } from '../numbering/CNumberingLvl.ts';
import { CNumberingLvlLegacy } from '../numbering/CNumberingLvlLegacy.ts';
import { CNumberingLvlTextNum, CNumberingLvlTextString } from '../numbering/levelText.ts';
import type { ItemInput } from './ItemList.ts';
import { paragraphItems } from './paragraphItems.ts';
import { textItems } from './textItems.ts';

function readLegacy({ stream }: ItemInput, length: number): CNumberingLvlLegacy {
  const legacy = new CNumberingLvlLegacy();
  items.read(stream, length, (item) => {
    if (item === T.Legacy) legacy.Legacy = stream.GetBool();
    else if (item === T.LegacyIndent) legacy.Indent = stream.GetLong();
    else if (item === T.LegacySpace) legacy.Space = stream.GetLong() >>> 0;
  });
  return legacy;
}

function readLevel(input: ItemInput, length: number): { level: CNumberingLvl; index: number } {
  const { stream, result } = input;
  const level = new CNumberingLvl();
  let index = 0;
  properties.read(stream, length, (item, size) => {
    switch (item) {
      case T.lvl_Ilvl:
        index = stream.GetLong();
        break;
      case T.lvl_Start:
        level.Start = stream.GetLong();
        break;
      case T.lvl_Format:
        items.read(stream, size, (part) => {
          if (part === T.NumFmtVal) level.SetFormat(stream.GetUChar());
        });
        break;
      case T.lvl_Restart:
        level.Restart = stream.GetLong();
        break;
      case T.lvl_PStyle:
        level.PStyle = result.styleId(stream.GetString2LE(size));
        break;
      case T.lvl_IsLgl:
        level.IsLgl = stream.GetBool();
        break;
      case T.lvl_Suff:
        level.Suff = stream.GetUChar();
        break;
      case T.lvl_Jc:
        level.Jc = stream.GetUChar();
        break;
      case T.lvl_LvlText:
        items.read(stream, size, (part, inner) => {
          if (part === T.lvl_LvlTextItemNum) level.LvlText.push(new CNumberingLvlTextNum(stream.GetUChar()));
          else if (part === T.lvl_LvlTextItemText)
            for (const letter of stream.GetString2LE(inner)) level.LvlText.push(new CNumberingLvlTextString(letter));
        });
        break;
      case T.lvl_Legacy:
        level.Legacy = readLegacy(input, size);
        break;
      case T.lvl_ParaPr:
        paragraphItems.read(input, size, level.ParaPr);
        break;
      case T.lvl_TextPr:
        textItems.read(input, size, level.TextPr);
        break;
      default:
    }
  });
  return { level, index };
}

function readAbstract(input: ItemInput, length: number): { abstractNum: CAbstractNum; id: number } {
  const { stream, result } = input;
  const abstractNum = new CAbstractNum();
  let id = -1;
  items.read(stream, length, (item, size) => {
    if (item === T.AbstractNum_Id) id = stream.GetLong();
    else if (item === T.Nsid) abstractNum.SetNsid(stream.GetLong());
    else if (item === T.StyleLink) abstractNum.SetStyleLink(result.styleId(stream.GetString2LE(size)));
    else if (item === T.NumStyleLink) abstractNum.SetNumStyleLink(result.styleId(stream.GetString2LE(size)));
    else if (item === T.AbstractNum_Lvls)
      items.read(stream, size, (part, inner) => {
        if (part !== T.Lvl) return;
        const { level, index } = readLevel(input, inner);
        abstractNum.Lvl[index] = level;
      });
  });
  return { abstractNum, id };
}

function readList(input: ItemInput, length: number, numbering: CNumbering, abstracts: Map<number, CAbstractNum>): void {
  const { stream, result } = input;
  const overrides: { start: number; length: number }[] = [];
  let number = 0;
  let abstractId = -1;
  properties.read(stream, length, (item, size) => {
    if (item === T.Num_NumId) number = stream.GetLong();
    else if (item === T.Num_ANumId) abstractId = stream.GetLong();
    else if (item === T.Num_LvlOverride) overrides.push({ start: stream.cur, length: size });
  });
  const end = stream.cur;
  const abstractNum = abstracts.get(abstractId);
  if (abstractNum) {
    const num = new CNum(numbering, abstractNum.Id);
    numbering.AddNum(num);
    result.numbers.set(number, num.Id);
    for (const { start, length: size } of overrides) {
      stream.Seek2(start);
      let index = 0;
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
  stream.Seek2(end);
}

/** Reads the lists of a document. Paragraphs and styles that named them before get their ids. */
export function readNumberingTable(input: ItemInput, length: number, numbering: CNumbering): void {
  const { stream, result } = input;
  const abstracts = new Map<number, CAbstractNum>();
  const lists: { start: number; length: number }[] = [];
  items.read(stream, length, (table, size) => {
    items.read(stream, size, (item, inner) => {
      if (table === T.AbstractNums && item === T.AbstractNum) {
        const { abstractNum, id } = readAbstract(input, inner);
        numbering.AddAbstractNum(abstractNum);
        abstracts.set(id, abstractNum);
      } else if (table === T.Nums && item === T.Num) lists.push({ start: stream.cur, length: inner });
    });
  });
  const end = stream.cur;
  for (const { start, length: size } of lists) {
    stream.Seek2(start);
    readList(input, size, numbering, abstracts);
  }
  stream.Seek2(end);
  result.resolveNumbers();
}
