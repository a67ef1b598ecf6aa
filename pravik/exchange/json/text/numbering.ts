/*
 * Carries lists and their levels between a document and JSON. On writing, SerNumbering gathers
 * them in `jsonWordNumberings`, a list and its definition once each, while the paragraph holds
 * just an id and a level. On reading, NumPrFromJSON makes a list when a paragraph first names it
 * and keeps the new id in `madeLists`. `parsedNumbering` and `RestoredStylesMap` must be filled by
 * then, since a list missing from the text gives null and a link to an unknown style is dropped.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { ExecuteWithHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { CAbstractNum } from '../../../word/numbering/CAbstractNum.ts';
import { CNum } from '../../../word/numbering/CNum.ts';
import { CNumberingLvl } from '../../../word/numbering/CNumberingLvl.ts';
import { levelFromJson, levelToJson } from '../../../word/numbering/levelJson.ts';
import { isObject, type JsonObject, listOf, number, objectOf, text } from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { paragraphProperties } from './paragraphProperties.ts';
import { textProperties } from './textProperties.ts';

/**
 * A list has nine levels, counted from 0 to 8.
 */
const levels = Array.from({ length: 9 }, (_, index) => index);
/**
 * Turns down undefined, 9, -1 and 1.5 alike, so that an index from the text can't reach beyond the
 * levels.
 */
const isLevel = (index: number | undefined): index is number => index !== undefined && levels.includes(index);

// A level is in no list itself, whatever a file says: that would lead back to it without an end.
const ofNoList = { NumPr: undefined, PrChange: undefined };
/**
 * The same two settings under their JSON names, for reading.
 */
const toldOfNoList = { numPr: undefined, pPrChange: undefined };

/** The lists that written paragraphs are in, each once. */
export const numberingWriting = methodsOf<WriterToJSON>()({
  SerNumbering(list: CNum): void {
    // Made with the first list, so `jsonWordNumberings` stays unset for a text without lists. What
    // follows writes straight into this shared object.
    const lists = (this.jsonWordNumberings ??= { abstractNum: {}, num: {}, type: 'numbering' });
    const definition = list.GetAbstractNum();
    if (definition && !Object.hasOwn(lists.abstractNum, definition.Id)) {
      // Where a style has the levels, it goes along. They are told here, too, for who takes in no styles.
      const [numStyleLink, styleLink] = [definition.NumStyleLink, definition.StyleLink].map(
        (style) => style && this.AddWordStyleForWrite(style),
      );
      lists.abstractNum[definition.Id] = {
        lvl: levels.map((index) => this.SerNumLvl(definition.GetLvl(index)!, index)),
        ...(numStyleLink && { numStyleLink }),
        ...(styleLink && { styleLink }),
        abstractNumId: definition.Id,
      };
    }
    // Asked apart from the definition, since two lists may share one definition and both still
    // need an entry of their own.
    if (Object.hasOwn(lists.num, list.Id)) return;
    lists.num[list.Id] = {
      abstractNumId: list.AbstractNumId,
      lvlOverride: levels.flatMap((ilvl) => {
        // Levels without an override are left out, which is why `ilvl` is stored. A list that
        // overrides just level 2 gives one entry with `ilvl` 2.
        const override = list.LvlOverride[ilvl];
        if (!override) return [];
        const { NumberingLvl, StartOverride: startOverride } = override;
        return [{ ...(NumberingLvl && { lvl: this.SerNumLvl(NumberingLvl, ilvl) }), startOverride, ilvl }];
      }),
      numId: list.Id,
    };
  },
  // The paragraph properties are copied first, for Object.assign would otherwise clear the two
  // settings in the document's own level.
  SerNumLvl(level: CNumberingLvl, index: number): JsonObject {
    return {
      ...levelToJson(level, index),
      rPr: textProperties.write(level.TextPr, this),
      pPr: paragraphProperties.write(Object.assign(level.ParaPr.Copy(), ofNoList), this),
    };
  },
});

export const numberingReading = methodsOf<ReaderFromJSON>()({
  /** Each list of the text becomes one here, wherever its paragraphs stand. */
  NumPrFromJSON(json: unknown): NumPr | null {
    const given = objectOf(json);
    const id = text.read(given['numId'], this);
    const level = number.read(given['ilvl'], this);
    if (id === undefined) return null;
    // It takes the paragraph out of the list of its style.
    if (id === '0') return new NumPr('0', level);
    // Ten paragraphs with the same `numId` lead to one new list. A list that can't be made isn't
    // remembered, so the next paragraph that names it tries again and gets null as well.
    const made = this.madeLists.get(id) ?? ExecuteWithHistory(() => this.NumberingFromJSON(id));
    if (!made) return null;
    this.madeLists.set(id, made);
    return new NumPr(made, level);
  },

  /** Makes a list of the document; null where the text doesn't tell it. */
  NumberingFromJSON(id: string): string | null {
    const { num, abstractNum } = objectOf(this.parsedNumbering);
    const given = objectOf(num)[id];
    // A list points to its definition by `abstractNumId`; with either of them missing there is
    // nothing to build.
    const definition = isObject(given) ? objectOf(abstractNum)[String(given['abstractNumId'])] : undefined;
    if (!isObject(given) || !isObject(definition)) return null;
    const { Numbering: numbering } = this.document;
    // The definition is made anew for each list, even where two lists of the text share one.
    const list = new CNum(numbering, this.AbstractNumFromJSON(definition).Id);
    numbering.AddNum(list);
    for (const override of listOf(given['lvlOverride'])) {
      const { lvl, startOverride, ilvl } = objectOf(override);
      const index = number.read(ilvl, this);
      // An override may set a new start alone: `lvl` is then absent and NumLvlFromJSON passes null
      // for it.
      if (isLevel(index)) list.SetLvlOverride(this.NumLvlFromJSON(lvl), index, number.read(startOverride, this));
    }
    return list.Id;
  },

  AbstractNumFromJSON(json: unknown): CAbstractNum {
    const { lvl, numStyleLink, styleLink } = objectOf(json);
    const definition = new CAbstractNum();
    for (const one of listOf(lvl)) {
      const index = number.read(objectOf(one)['ilvl'], this);
      const level = this.NumLvlFromJSON(one);
      // An entry with an unfit index or an unreadable level is skipped, and the definition keeps
      // what it had at that place.
      if (isLevel(index) && level) definition.SetLvl(index, level);
    }
    // Links hold style ids of the text, which mean nothing in this document until they are
    // exchanged for those of the restored styles.
    const own = (link: unknown): string | undefined =>
      typeof link === 'string' ? this.RestoredStylesMap.get(link)?.GetId() : undefined;
    const [numStyle, style] = [own(numStyleLink), own(styleLink)];
    if (numStyle) definition.SetNumStyleLink(numStyle);
    if (style) definition.SetStyleLink(style);
    this.document.Numbering.AddAbstractNum(definition);
    return definition;
  },

  NumLvlFromJSON(json: unknown): CNumberingLvl | null {
    if (!isObject(json)) return null;
    // `pStyle` is an id of the text as well, so it is kept from levelFromJson and set below with
    // its new id.
    const { rPr, pPr, pStyle, ...rest } = json;
    const level = levelFromJson(new CNumberingLvl(), rest);
    if (!level) return null;
    level.TextPr = textProperties.read(rPr, this) ?? new CTextPr();
    // The two undefined settings come after the spread and so win over whatever the text says.
    level.ParaPr = paragraphProperties.read({ ...objectOf(pPr), ...toldOfNoList }, this) ?? new CParaPr();
    level.PStyle = typeof pStyle === 'string' ? this.RestoredStylesMap.get(pStyle)?.GetId() : undefined;
    return level;
  },
});
