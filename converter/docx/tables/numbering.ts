/*
 * Describes the numbering part of a document: abstract numberings with their levels, the instances
 * that paragraphs refer to, and picture bullets. An instance names its abstract numbering by id
 * and may override single levels; a level names its picture bullet by id as well. One level list
 * serves abstract numberings and overrides alike. Lists are framed either as items or as
 * properties, and each must keep the framing that the binary form has at that spot.
 */
import { MultiLevelKind, c_oSerNumTypes as T } from '#pravik/common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingSuff } from '#pravik/common/base/codes/numberingFormats.ts';
import { closeItem, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import {
  attribute,
  content,
  type Field,
  group,
  keptPlaces,
  List,
  placeOf,
  placesOf,
  value,
} from '../../binary/List.ts';
import { choice, hexLong, long, onOff, text, twips, unsigned } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { runContent } from './content.ts';
import { numberFormat } from './numberFormats.ts';
import { alignments, paragraphProperties } from './paragraph.ts';
import { textProperties } from './text.ts';

/** The text of a level: letters, and the numbers of levels, which files write as a "%" with the level counted from 1. */
const levelText: Field = {
  items: [T.lvl_LvlText],
  elements: ['w:lvlText'],
  // Cuts the text into pieces, each an item of its own inside one outer item. From "%1.%2)" come
  // the number 0, the text ".", the number 1 and the text ")".
  encode({ memory }, framing, from) {
    from.isValue = true;
    const mark = framing.open(memory, T.lvl_LvlText);
    // The parentheses in the pattern make split keep the level marks among the pieces. It also
    // yields empty strings, as before a leading "%1", which are skipped below. A "%" without a
    // digit from 1 to 9 stays ordinary text.
    for (const piece of (from.get('w:val') ?? '').split(/(%[1-9])/)) {
      if (/^%[1-9]$/.test(piece)) items.byte(memory, T.lvl_LvlTextItemNum, Number(piece[1]) - 1);
      else if (piece) items.text(memory, T.lvl_LvlTextItemText, piece);
    }
    // The outer item may be closed only after the last piece, since the pieces are its content.
    closeItem(memory, mark);
  },
  decode({ stream }, _item, length, into) {
    let result = '';
    items.read(stream, length, (part, size) => {
      // The binary form counts levels from 0, so a stored 0 becomes "%1".
      if (part === T.lvl_LvlTextItemNum) result += `%${stream.GetUChar() + 1}`;
      else if (part === T.lvl_LvlTextItemText) result += stream.GetString2LE(size);
    });
    // An item without pieces still gives an element, with an empty w:val.
    into.add(new XmlElement('w:lvlText', { 'w:val': result }));
  },
};

/**
 * The space is written like any length in twips but read back through the unsigned scalar; the
 * indent uses twips both ways.
 */
const legacy = new List(items, [
  attribute('w:legacy', T.Legacy, onOff),
  attribute('w:legacySpace', T.LegacySpace, { ...twips, decode: unsigned.decode }),
  attribute('w:legacyIndent', T.LegacyIndent, twips),
]);

const suffixes = choice({
  tab: c_oKweNumberingSuff.Tab,
  space: c_oKweNumberingSuff.Space,
  nothing: c_oKweNumberingSuff.None,
});

/**
 * The entries follow the order that the schema sets for the children of w:lvl; a new one belongs
 * at its place there.
 */
const level = new List(properties, [
  attribute('w:ilvl', T.lvl_Ilvl, long),
  attribute('w:tplc', T.lvl_Tplc, hexLong),
  attribute('w:tentative', T.lvl_Tentative, onOff),
  value('w:start', T.lvl_Start, long),
  group('w:numFmt', T.lvl_Format, numberFormat),
  value('w:lvlRestart', T.lvl_Restart, long),
  value('w:pStyle', T.lvl_PStyle, text),
  value('w:isLgl', T.lvl_IsLgl, onOff),
  value('w:suff', T.lvl_Suff, suffixes),
  levelText,
  value('w:lvlPicBulletId', T.lvl_PicBulletId, long),
  group('w:legacy', T.lvl_Legacy, legacy),
  value('w:lvlJc', T.lvl_Jc, alignments),
  group('w:pPr', T.lvl_ParaPr, paragraphProperties),
  group('w:rPr', T.lvl_TextPr, textProperties),
]);

const levels = new List(items, [group('w:lvl', T.Lvl, level)], true);

/**
 * In files the levels stand directly under w:abstractNum, while the binary form gathers them in
 * one item. Hence placeOf marks where they go, and content at the end supplies them.
 */
const abstractNumbering = new List(items, [
  attribute('w:abstractNumId', T.AbstractNum_Id, long),
  value('w:nsid', T.Nsid, hexLong),
  value('w:multiLevelType', T.AbstractNum_Type, choice(MultiLevelKind)),
  value('w:tmpl', T.Tmpl, hexLong),
  value('w:name', T.AbstractNum_Name, text),
  value('w:styleLink', T.StyleLink, text),
  value('w:numStyleLink', T.NumStyleLink, text),
  placeOf('w:lvl'),
  content(T.AbstractNum_Lvls, levels),
]);

/**
 * An override can give just a new start, a whole level, or both, for the level that w:ilvl names.
 */
const override = new List(items, [
  attribute('w:ilvl', T.ILvl, long),
  value('w:startOverride', T.StartOverride, long),
  group('w:lvl', T.Lvl, level),
]);

const instance = new List(properties, [
  attribute('w:numId', T.Num_NumId, long),
  value('w:abstractNumId', T.Num_ANumId, long),
  group('w:lvlOverride', T.Num_LvlOverride, override),
]);

/**
 * The arrow function puts off the lookup of runContent until it is needed, so that it need not be
 * set up yet when this module loads.
 */
const pictureBullet = new List(items, [
  attribute('w:numPicBulletId', T.PicBullet_Id, long),
  content(T.PicBullet_Drawing, () => runContent),
]);

const bullets = new List(items, [group('w:numPicBullet', T.PicBullet, pictureBullet)], true);
const abstractNumberings = new List(items, [group('w:abstractNum', T.AbstractNum, abstractNumbering)], true);
const instances = new List(items, [group('w:num', T.Num, instance)], true);

/**
 * The places fix the order in files, where picture bullets come first; the contents below are
 * listed in another order.
 */
export const numberingTable = new List(items, [
  ...placesOf('w:numPicBullet', 'w:abstractNum', 'w:num'),
  ...keptPlaces('w:numIdMacAtCleanup'),
  content(T.AbstractNums, abstractNumberings),
  content(T.Nums, instances),
  content(T.PicBullets, bullets),
]);
