/*
 * Works out the number a sequence field shows from the fields and headings that precede it in the
 * same top content. GetText first settles the cases that need no count, then takes an explicit
 * restart number, and otherwise has count walk the list that sequenceIn supplies. That list is
 * shared through the document's field sources, so fields with the same identifier need not gather
 * it again. SetComplexField must come before GetText, which returns an empty string without a
 * parent content.
 */
import { fieldtype_SEQ } from '../../../common/base/codes/fieldTypes.ts';
import { c_oKweNumberingFormat } from '../../../common/base/codes/numberingFormats.ts';
import { translateManager } from '../../../common/base/translateManager.ts';
import type { BlockContainer, TopContent } from '../../document/documentServices.ts';
import type { CComplexField } from '../CComplexField.ts';
import { FieldInstructionBase } from './FieldInstructionBase.ts';
import { GeneralToNumFormat } from './generalSwitches.ts';

/** A field of a sequence or, as a number, the level of a heading between them. */
export type SequenceItem = CComplexField | number;

const onlyMainText = 'Error! Main Document Only.';

/** Counts the pictures, tables or other things of a document. */
export class CFieldInstructionSEQ extends FieldInstructionBase {
  readonly Type = fieldtype_SEQ;
  Id: string | null = null;
  /**
   * Kept as written, since ToString puts them back and GetText checks whether there are any.
   */
  GeneralSwitches: readonly string[] = [];
  /** Shows the number of the field before once more. */
  C = false;
  /** Shows nothing. */
  H = false;
  N = false;
  /** Starts anew: with a number, or behind headings of a level. */
  R: string | null = null;
  S: string | null = null;
  NumFormat: number = c_oKweNumberingFormat.Decimal;
  ParentContent: BlockContainer | null = null;

  SetId(id: string): void {
    this.Id = id;
  }
  /** Names are the same in capital and small letters. */
  CheckId(id: string): boolean {
    // Without an Id this matches nothing, not even an empty string.
    return this.Id?.toLowerCase() === id.toLowerCase();
  }
  SetGeneralSwitches(words: readonly string[]): void {
    this.GeneralSwitches = [...this.GeneralSwitches, ...words];
    this.addGeneralSwitches(words);
    // MERGEFORMAT says nothing about digits, so the last other word decides: ROMAN followed by
    // MERGEFORMAT picks ROMAN. If no other word is among the new ones, NumFormat stays as it was.
    const numeric = words.findLast((word) => word.toUpperCase() !== 'MERGEFORMAT');
    if (numeric !== undefined)
      this.NumFormat = this.haveNumericFormat() ? this.getNumericFormat() : GeneralToNumFormat(numeric);
  }
  SetC(isOn: boolean): void {
    this.C = isOn;
  }
  SetH(isOn: boolean): void {
    this.H = isOn;
  }
  SetN(isOn: boolean): void {
    this.N = isOn;
  }
  SetR(number: string): void {
    this.R = number;
  }
  SetS(level: string): void {
    this.S = level;
  }

  override SetComplexField(field: CComplexField | null): void {
    super.SetComplexField(field);
    this.ParentContent = field?.GetBeginChar()?.GetParagraph()?.Parent ?? null;
  }

  /**
   * Null means that no number can be read. Zero is a valid restart, so callers must test for null
   * and not for a falsy value.
   */
  GetRestartNum(): number | null {
    const number = Number.parseInt(this.R ?? '', 10);
    return Number.isNaN(number) ? null : number;
  }

  GetText(): string {
    const top = this.ParentContent?.GetTopDocumentContent();
    if (!this.ParentContent || !top) return '';
    // This comes before the check of H, so even a hidden field shows the message in a header,
    // footer or footnote.
    if (top.IsHdrFtr?.() || top.IsFootnote?.()) return translateManager.getValue(onlyMainText);
    // Any general switch, MERGEFORMAT included, makes a hidden field show its number after all.
    if (this.H && this.GeneralSwitches.length === 0) return '';
    // A restart number of its own wins, and the list is then not looked up at all.
    const number = this.GetRestartNum() ?? this.count(this.sequenceIn(top));
    return number === null ? translateManager.getValue(onlyMainText) : this.writeNumber(number, this.NumFormat);
  }

  private sequenceIn(top: TopContent): readonly SequenceItem[] {
    const id = this.Id ?? '';
    const gathered = this.ComplexField?.LogicDocument?.fieldSources?.sequences;
    const all = gathered?.get(id) ?? top.GetAllSeqFieldsByType?.(id) ?? [];
    // Other fields receive this same array, so it must not be changed; count works on slices of
    // it.
    gathered?.set(id, all);
    return all;
  }

  private count(all: readonly SequenceItem[]): number | null {
    const own = all.lastIndexOf(this.ComplexField!);
    // A field missing from the list has no place to count from; GetText turns the null into the
    // message.
    if (own < 0) return null;
    const level = Number.parseInt(this.S ?? '', 10);
    // Heading levels in the list start at 0 while S starts at 1, so S of 1 stops at items of 0 and
    // S of 2 at 0 or 1. In [0, A, 0, B, own] with S of 1, only B remains before the field, which
    // gets 2. Without a heading, -1 makes the slice below start at the first item.
    const heading = Number.isNaN(level)
      ? -1
      : all.slice(0, own).findLastIndex((item) => typeof item === 'number' && item <= level - 1);
    // Headings, fields marked as removed and fields that repeat a number don't move the count on.
    const isCounted = (item: SequenceItem): boolean => {
      if (typeof item === 'number' || item.isMarkedRemoved()) return false;
      const instruction = item.GetInstruction();
      return !(instruction instanceof CFieldInstructionSEQ && instruction.C);
    };
    // A field may say itself where the count goes on.
    const before = all.slice(heading + 1, own);
    const restart = before.findLastIndex((item) => restartOf(item) !== null);
    // The count resumes from the nearest restart: a field with R of 5 and two counted ones after
    // it make 7, so this field gets 8, or 7 if it repeats.
    const last = (restart < 0 ? 0 : restartOf(before[restart]!)!) + before.slice(restart + 1).filter(isCounted).length;
    // With nothing counted before it there is no number to repeat, so such a field shows 1 rather
    // than 0.
    const isRepeated = this.C && last > 0;
    return isRepeated ? last : last + 1;
  }

  ToString(): string {
    const flags = `${this.C ? ' \\c' : ''}${this.H ? ' \\h' : ''}`;
    // R and S are strings, so a restart of "0" is still written, while null and empty ones are
    // left out.
    const values = `${this.R ? ` \\r ${this.R}` : ''}${this.S ? ` \\s ${this.S}` : ''}`;
    return ` SEQ ${this.Id ?? ''}${this.GeneralSwitches.map((word) => ` \\* ${word}`).join('')}${flags}${values}`;
  }
}

/**
 * Headings and instructions of other kinds give null, as does a sequence field without a readable
 * restart number.
 */
function restartOf(item: SequenceItem): number | null {
  const instruction = typeof item === 'number' ? null : item.GetInstruction();
  return instruction instanceof CFieldInstructionSEQ ? instruction.GetRestartNum() : null;
}
