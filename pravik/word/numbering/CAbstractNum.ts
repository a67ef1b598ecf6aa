/*
 * Holds the nine level definitions that lists share and decides whose levels are in force. When
 * NumStyleLink leads to another usable definition, GetLvl reads from it and SetLvl writes to it,
 * so callers needn't tell the two cases apart. Setters add a change to History before they write
 * the new value; where labels are affected, the paragraphs of the lists that use the definition
 * then compile again. The definition also writes itself to binary, and one that has been read
 * joins the numbering of the current document.
 */
import { c_oAbstractNumMultiLvlTypes } from '../../common/base/codes/numberingFormats.ts';
import { historyitem_type_AbstractNum } from '../../common/base/codes/objectTypes.ts';
import { g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { CLock } from '../../common/history/coediting/CLock.ts';
import type { CNumbering } from './CNumbering.ts';
import { CNumberingLvl } from './CNumberingLvl.ts';
import { currentDocument, currentTextDocument, refreshParagraphs } from './documentLinks.ts';
import { isListLevel, type LevelEdit, LevelEditor, levelCount } from './LevelEditor.ts';
import { isEqualLvlText } from './levelText.ts';
import { checkListLock, holdNewList } from './listLocks.ts';
import {
  CChangesAbstractNumLvlChange,
  CChangesAbstractNumNsid,
  CChangesAbstractNumNumStyleLink,
  CChangesAbstractNumStyleLink,
} from './numberingChanges.ts';

/**
 * Plain values that can be compared directly. The text and the two sets of properties are objects,
 * so isEqual compares those by their own means.
 */
const comparedFields = ['Format', 'Jc', 'PStyle', 'Restart', 'Start', 'Suff'] as const;

/** The nine levels that one list or several are made by. */
export class CAbstractNum extends LevelEditor {
  Id = g_oIdCounter.Get_NewId();
  Lock = new CLock();
  Numbering: CNumbering | null = null;
  /** The numbering style whose list this is: the levels of that list hold in place of these. */
  NumStyleLink: string | undefined = undefined;
  /** The numbering style that this list makes. */
  StyleLink: string | undefined = undefined;
  /** Tells apart definitions of documents that are put together. */
  nsid: number | undefined = undefined;
  /**
   * Each level gets the defaults for its own index, so there are nine usable levels from the
   * start.
   */
  Lvl: CNumberingLvl[] = Array.from({ length: levelCount }, (_, index) => {
    const level = new CNumberingLvl();
    level.InitDefault(index);
    return level;
  });
  MultiLvlType: number = c_oAbstractNumMultiLvlTypes.MultiLevel;
  /** Levels that the file lacks: it gets them once something stands on them or somebody changes them. */
  offered: readonly CNumberingLvl[] = [];
  /** What the file says of the definition that nothing here knows. */
  kept: KeptItems | undefined = undefined;

  constructor() {
    super();
    holdNewList(this);
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }

  GetId(): string {
    return this.Id;
  }

  /** The definition behind a numbering style, where this one only names the style. */
  private get linked(): CAbstractNum | null {
    if (!this.NumStyleLink) return null;
    const document = currentDocument();
    // The way leads from the style to the list number in its paragraph properties, and from that
    // list to its definition.
    const numId = document?.GetStyles()?.Get(this.NumStyleLink)?.ParaPr.NumPr?.NumId;
    const linked = numId ? document?.GetNumbering().GetNum(numId)?.GetAbstractNum() : null;
    // Follows one step only. A link to itself or to a definition that links further is refused,
    // which rules out endless loops; the own levels then hold.
    return linked && linked !== this && !linked.NumStyleLink ? linked : null;
  }

  GetLvl(index: number): CNumberingLvl | undefined {
    return (this.linked ?? this).Lvl[index];
  }

  SetLvl(index: number, level: CNumberingLvl): void {
    // Anything that isn't a level index is ignored without a record in the history.
    if (!isListLevel(index)) return;
    const { linked } = this;
    // The change is made in the definition behind the style, so it shows in every list that uses
    // that one. The call goes no deeper, as linked has no NumStyleLink.
    if (linked) {
      linked.SetLvl(index, level);
      return;
    }
    // Must come before the assignment, while the old level can still be read for undo.
    History.Add(new CChangesAbstractNumLvlChange(this, this.Lvl[index], level, index));
    this.Lvl[index] = level;
    this.RecalculateRelatedParagraphs(index);
  }

  EditLvl(index: number, edit: LevelEdit): void {
    const level = isListLevel(index) ? this.GetLvl(index) : undefined;
    // The edit works on a copy: the old level goes into the history and must not change with it.
    if (level) this.SetLvl(index, edit(level.Copy()));
  }

  GetNsid(): number | undefined {
    return this.nsid;
  }

  SetNsid(nsid: number | undefined): void {
    History.Add(new CChangesAbstractNumNsid(this, this.nsid, nsid));
    this.nsid = nsid;
    // Comes after the assignment, so that the numbering sees the new value.
    this.Numbering?.CheckNsid(this);
  }

  SetNumStyleLink(styleId: string | undefined): void {
    History.Add(new CChangesAbstractNumNumStyleLink(this, this.NumStyleLink, styleId));
    this.NumStyleLink = styleId;
    // A link swaps all nine levels at once, hence -1, which is no valid level and so stands for
    // all of them.
    this.RecalculateRelatedParagraphs(-1);
  }

  SetStyleLink(styleId: string | undefined): void {
    History.Add(new CChangesAbstractNumStyleLink(this, this.StyleLink, styleId));
    this.StyleLink = styleId;
  }

  /** Takes over the levels of another definition. Which styles they belong to stays with the other one. */
  Copy(other: CAbstractNum): void {
    for (let index = 0; index < levelCount; index++) {
      // Reads through a link of the other definition, so the levels in force are copied rather
      // than those hidden behind it.
      const level = other.GetLvl(index);
      if (level) this.SetLvl(index, level.Copy());
    }
    this.MultiLvlType = other.MultiLvlType;
  }

  isEqual(other: CAbstractNum): boolean {
    // Compares the own levels of both and follows no links. Ids, nsid and MultiLvlType don't
    // count, so two separate definitions can be equal.
    return this.Lvl.every((level, index) => {
      const second = other.Lvl[index];
      return (
        second !== undefined &&
        comparedFields.every((name) => level[name] === second[name]) &&
        isEqualLvlText(level.LvlText, second.LvlText) &&
        level.ParaPr.isEqual(level.ParaPr, second.ParaPr) &&
        level.TextPr.isEqual(level.TextPr, second.TextPr)
      );
    });
  }

  /** Lets the paragraphs of a level compile their formatting again; of all levels without a valid one. */
  RecalculateRelatedParagraphs(index: number): void {
    // A definition that has no numbering yet falls back on that of the open document; without a
    // text document nothing happens.
    const numbering = this.Numbering ?? currentTextDocument()?.GetNumbering();
    if (!currentTextDocument() || !numbering) return;
    for (const num of numbering.GetAllNumsByAbstractNum(this)) num.RecalculateRelatedParagraphs(index);
  }

  Refresh_RecalcData(change: CChangesBase & { readonly Index?: number }): void {
    // A change without an index is noted under level 0, while the NumPr below are made without a
    // level.
    const index = change.Index ?? 0;
    const document = currentDocument();
    if (!document || !History.AddChangedNumberingToRecalculateData(this.Id, index, this)) return;
    const nums = document.GetNumbering().GetAllNumsByAbstractNum(this);
    refreshParagraphs(nums.map((num) => new NumPr(num.Id, change.Index)));
  }

  IsSelectionLocked(changeType: number): void {
    checkListLock(this, changeType);
  }

  Write_ToBinary2(writer: CMemory): void {
    // Read_FromBinary2 doesn't read this type; it begins with the id. The rest must be read in the
    // order written here: id, links, levels, nsid, type of list.
    writer.WriteLong(historyitem_type_AbstractNum);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.StyleLink ?? '');
    writer.WriteString2(this.NumStyleLink ?? '');
    for (const level of this.Lvl) level.WriteToBinary(writer);
    writer.WriteLong(this.nsid ?? 0);
    writer.WriteLong(this.MultiLvlType);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.StyleLink = reader.GetString2() || undefined;
    this.NumStyleLink = reader.GetString2() || undefined;
    this.Lvl = Array.from({ length: levelCount }, () => {
      const level = new CNumberingLvl();
      level.ReadFromBinary(reader);
      return level;
    });
    // A missing nsid was written as 0, so 0 turns back into undefined.
    this.nsid = reader.GetLong() || undefined;
    this.MultiLvlType = reader.GetLong();
    // Comes last, when the id and nsid that the numbering may look at have been read.
    currentDocument()?.GetNumbering()._AddAbstractNum(this, this.Id);
  }
}
// Lets a reader make an object from the type at the head of the data; its default levels are then
// replaced by those read.
registerObjectClass(historyitem_type_AbstractNum, () => new CAbstractNum());
