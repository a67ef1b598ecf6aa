/*
 * Adds, removes, converts and finds footnotes and endnotes, and sets how they are numbered and
 * placed. Commands that exist for both kinds mostly hand their NotesController to a shared method,
 * which compares `docPosType` to learn whether the cursor is already in such notes. A note hangs
 * on a reference in a run of the text, with a custom mark as plain text right behind it, so
 * removal and conversion work on runs. They gather references and runs first, because `edit` is
 * told which elements it will touch. Numbering belongs to sections, while the position of endnotes
 * is held once, by the endnotes controller.
 */
import {
  historydescription_Document_AddEndnote,
  historydescription_Document_AddFootnote,
  historydescription_Document_ConvertNotes,
  historydescription_Document_RemoveAllFootnotes,
  historydescription_Document_SetEndnotePr,
  historydescription_Document_SetFootnotePr,
} from '../../../common/base/codes/historyDescriptions.ts';
import { historyitem_Document_EndnotePos } from '../../../common/base/codes/historyItems.ts';
import { changestype_Document_SectPr } from '../../../common/base/codes/lockChecks.ts';
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { byte } from '../../../common/base/records/kinds.ts';
import { AddAndExecuteChange } from '../../../common/history/AddAndExecuteChange.ts';
import { propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import type { TextStepCode } from '../../../common/history/textSteps.ts';
import { CKweFootnotePr } from '../../interface/CKweFootnotePr.ts';
import { CDocumentFootnotesRangeEngine } from '../../notes/CDocumentFootnotesRangeEngine.ts';
import type { CFootEndnote } from '../../notes/CFootEndnote.ts';
import type { NotesController } from '../../notes/NotesController.ts';
import { noteOf } from '../../run/elements/noteReferences.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CDocument } from '../CDocument.ts';
import { docpostype_Content, docpostype_Endnotes, docpostype_Footnotes } from '../elementTypes.ts';

const CChangesEndnotePos = propertyChange(historyitem_Document_EndnotePos, byte, ({ Endnotes }: CDocument, place) => {
  // Position 0 is passed on, since only undefined and null count as missing; those leave the
  // position as it is.
  if (place !== undefined && place !== null) Endnotes.SetEndnotePrPos(place);
});

/** Notes that people write, remove and look for. */
export const documentNoteCommands = methodsOf<CDocument>()({
  /** Refers to a new footnote behind the cursor or the selection, and takes the cursor into it. Null where none can be. */
  AddFootnote(mark?: string): CFootEndnote | null {
    return this.addNote(historydescription_Document_AddFootnote, this.Footnotes, () => this._addFootnote(mark));
  },
  AddEndnote(mark?: string): CFootEndnote | null {
    return this.addNote(historydescription_Document_AddEndnote, this.Endnotes, () => this._addEndnote(mark));
  },
  _addFootnote(mark?: string): CFootEndnote | null {
    return this.referToNewNote(this.Footnotes, mark);
  },
  _addEndnote(mark?: string): CFootEndnote | null {
    return this.referToNewNote(this.Endnotes, mark);
  },

  // Runs `add` in one edit, provided that the cursor is in the main content or in notes of the
  // same kind: a footnote cannot be started from an endnote, nor any note from a formula. `added`
  // carries the result out of the callback and stays null if that never runs.
  addNote(description: TextStepCode, notes: NotesController, add: () => CFootEndnote | null): CFootEndnote | null {
    const place = this.GetDocPosType();
    const isPossible = place === docpostype_Content || place === notes.docPosType;
    if (!isPossible || this.GetSelectedElementsInfo().GetMath()) return null;
    let added: CFootEndnote | null = null;
    this.edit(description, () => {
      added = add();
    });
    return added;
  },

  /** Within the notes themselves, the note with the cursor gets its number once more. */
  referToNewNote(notes: NotesController, mark?: string): CFootEndnote | null {
    // No note is created here, so null from AddFootnote or AddEndnote can also mean that a mark
    // was added to the current note.
    if (this.GetDocPosType() === notes.docPosType) {
      notes.addOwnMark();
      return null;
    }
    const reference = notes.newReference(mark);
    const note = reference.GetFootnote()!;
    // The selection is collapsed to its end before anything is inserted, so the selected text
    // stays and the reference follows it.
    if (this.IsSelectionUse()) {
      this.onTarget('MoveCursorRight', false, false);
      this.onTarget('RemoveSelection');
    }
    // The reference has to be in the text before its run can be asked for and its index in that
    // run looked up.
    this.onTarget('AddToParagraph', reference);
    const run = reference.GetRun();
    // A custom mark starts directly behind its reference: with the reference at index 3, the text
    // goes in at 4. Removal and conversion count on this order when they take the reference and
    // its mark as one stretch.
    if (mark) run?.AddText(mark, run.Content.indexOf(reference) + 1);
    // It is written in the language of the text.
    if (run?.Paragraph?.isRtlDirection()) note.GetFirstParagraph()?.SetParagraphBidi(true);
    note.MoveCursorToEndPos(false);
    notes.Set_CurrentElement(false, 0, note);
    return note;
  },

  /** Takes away what refers to notes; with it they are gone. */
  RemoveAllFootnotes(isFootnotes: boolean, isEndnotes: boolean): void {
    const engine = new CDocumentFootnotesRangeEngine(true);
    engine.Init(null, null, isFootnotes, isEndnotes);
    for (const paragraph of this.GetAllParagraphs({ All: true, OnlyMainDocument: true, Shapes: false }))
      paragraph.GetFootnotesList(engine);
    const runs = engine.GetRuns();
    const references = engine.GetRefs();
    // Runs and references are paired by index below, so lists of different lengths end the
    // command, as does a text without notes.
    if (references.length === 0 || references.length !== runs.length) return;
    const place = this.GetDocPosType();
    const isInRemoved =
      (isFootnotes && place === docpostype_Footnotes) || (isEndnotes && place === docpostype_Endnotes);
    const styles = [this.Styles?.GetDefaultFootnoteReference(), this.Styles?.GetDefaultEndnoteReference()];
    const remove = (): void => {
      // The cursor is in a note that is about to go. It moves to the main content first, to the
      // run of the first reference, while that run still holds it.
      if (isInRemoved) {
        this.enterContent(this, docpostype_Content);
        runs[0]!.SetThisElementCurrentInParagraph();
        runs[0]!.Paragraph?.Document_SetThisElementCurrent(false);
      }
      for (const [index, known] of runs.entries()) {
        const reference = references[index]!;
        // Cutting an earlier reference out can leave this one in another run than the one
        // collected, so the reference is asked again and the collected run serves only as a
        // fallback.
        const run = reference.GetRun() ?? known;
        const at = run.Content.indexOf(reference);
        const { length } = reference.getOwnMark();
        // While changes are tracked, the reference and its mark stay in the text and are merely
        // marked as removed, unless this run may be deleted outright. With the reference at 5 and
        // a mark of two characters, the part from 5 up to 8 is cut out, so the rest of the run
        // keeps its review state.
        if (run.isTracked() && !run.CanDeleteInReviewMode()) {
          run.cutOut(at, at + 1 + length).SetReviewType(reviewtype_Remove, true);
          continue;
        }
        run.RemoveFromContent(at, 1 + length, true);
        // The run outlives its reference, and what is left in it should not look like one. A
        // character style other than the two default reference styles is kept.
        if (run.Pr.RStyle && styles.includes(run.Pr.RStyle)) run.SetRStyle(undefined);
      }
    };
    this.edit(historydescription_Document_RemoveAllFootnotes, remove, undefined, { elements: runs });
  },

  /** The note that is written in, or the one whose reference the cursor stands beside. */
  getNoteAtCursor(): CFootEndnote | null {
    const place = this.GetDocPosType();
    const notes = [this.Footnotes, this.Endnotes].find(({ docPosType }) => docPosType === place);
    if (notes) return notes.current;
    const paragraph = place === docpostype_Content ? this.GetCurrentParagraph(true) : null;
    const at = paragraph?.Get_ParaContentPos();
    if (!paragraph || !at) return null;
    // The element before the cursor is looked at first, so between two adjacent references the
    // earlier note wins.
    const near = [paragraph.GetPrevRunElement(at), paragraph.GetNextRunElement(at)];
    return near.flatMap((element) => (element && noteOf(element)) ?? []).at(0) ?? null;
  },

  /** Makes endnotes of footnotes, or footnotes of endnotes: of the one at the cursor, or of all. */
  ConvertNotes(isToFootnotes: boolean, isAll = false): boolean {
    const [source, target] = isToFootnotes ? [this.Endnotes, this.Footnotes] : [this.Footnotes, this.Endnotes];
    const own = this.getNoteAtCursor();
    // A single note is converted only if it is of the source kind: with the cursor at a footnote,
    // converting to footnotes chooses nothing and returns false below.
    const chosen = source.getList().filter((note) => isAll || note === own);
    const references = chosen.flatMap((note) => note.GetRef() ?? []);
    const elements = references.flatMap((reference) => reference.GetRun() ?? []);
    if (elements.length === 0) return false;
    // Read before the edit, because leaving the notes changes the position type that this
    // compares.
    const isWithin = this.GetDocPosType() === source.docPosType;
    const convert = (): void => {
      if (isWithin) this.leaveNotes(source.docPosType);
      for (const reference of references) {
        // Within the loop `source` is the old note and hides the controller of the same name
        // outside.
        const source = reference.GetFootnote()!;
        const note = isToFootnotes ? this.Footnotes.CreateFootnote() : this.Endnotes.CreateEndnote();
        // What is said moves over itself: comments and bookmarks stay at their words.
        const blocks = [...source.Content];
        // The blocks were copied to an array beforehand, so clearing the old note does not lose
        // them, and they leave it before the new note takes them in.
        source.ClearContent();
        note.AddContent(blocks);
        note.ConvertFootnoteType(isToFootnotes);
        const run = reference.GetRun()!;
        const at = run.Content.indexOf(reference);
        // Only the reference and its mark are converted: at index 4 with a mark of one character,
        // the part from 4 up to 6. Other text in the run keeps its formatting.
        const part = run.cutOut(at, at + 1 + reference.getOwnMark().length);
        part.ConvertFootnoteType(isToFootnotes, this.GetStyles()!, note);
        // The cursor follows into the new note only if it stood in the old one; when it was in the
        // main text, it stays there.
        if (!isWithin || source !== own) continue;
        note.MoveCursorToStartPos(false);
        target.Set_CurrentElement(false, 0, note);
      }
    };
    return this.edit(historydescription_Document_ConvertNotes, convert, undefined, { elements });
  },

  /** Takes the cursor to the next or previous note: from one note to another, or from reference to reference. */
  GotoFootnote(isNext: boolean): boolean {
    return this.goToNote(this.Footnotes, isNext);
  },
  GotoEndnote(isNext: boolean): boolean {
    return this.goToNote(this.Endnotes, isNext);
  },
  goToNote(notes: NotesController, isNext: boolean): boolean {
    const isEndnotes = notes === this.Endnotes;
    let isMoved: boolean;
    if (this.GetDocPosType() === notes.docPosType) isMoved = notes.goToNeighbour(isNext ? 1 : -1, false);
    else {
      // The search for a reference runs in the main text, so headers, notes of the other kind and
      // drawings are left first.
      this.EndHdrFtrEditing(true);
      this.leaveNotes(isEndnotes ? docpostype_Footnotes : docpostype_Endnotes);
      this.leaveDrawings();
      isMoved = this.mainText('GotoFootnoteRef', isNext, true, !isEndnotes, isEndnotes);
    }
    if (isMoved) this.afterMove(true);
    return isMoved;
  },

  // How they are numbered, and where they stand

  GetFootnotePr(): CKweFootnotePr {
    const section = this.GetCurrentSectPr();
    return Object.assign(new CKweFootnotePr(), {
      Pos: section.GetFootnotePos(),
      NumStart: section.GetFootnoteNumStart(),
      NumRestart: section.GetFootnoteNumRestart(),
      NumFormat: section.GetFootnoteNumFormat(),
    });
  },
  GetEndnotePr(): CKweFootnotePr {
    const section = this.GetCurrentSectPr();
    // The position comes from the endnotes controller and the numbering from the current section,
    // unlike footnotes, whose section holds all four values.
    return Object.assign(new CKweFootnotePr(), {
      Pos: this.Endnotes.GetEndnotePrPos(),
      NumStart: section.GetEndnoteNumStart(),
      NumRestart: section.GetEndnoteNumRestart(),
      NumFormat: section.GetEndnoteNumFormat(),
    });
  },

  SetFootnotePr(props: CKweFootnotePr, isAll = false): void {
    // Undefined properties leave the section's own value alone, so a caller can pass just what
    // should change.
    this.changeNoteSections(historydescription_Document_SetFootnotePr, isAll, (section) => {
      if (props.Pos !== undefined) section.SetFootnotePos(props.Pos);
      if (props.NumStart !== undefined) section.SetFootnoteNumStart(props.NumStart);
      if (props.NumRestart !== undefined) section.SetFootnoteNumRestart(props.NumRestart);
      if (props.NumFormat !== undefined) section.SetFootnoteNumFormat(props.NumFormat);
    });
  },
  /** Where they stand holds for all of the document. */
  placeEndnotes(place: number): void {
    const before = this.Endnotes.GetEndnotePrPos();
    // An unchanged position adds nothing to the history.
    if (place !== before) AddAndExecuteChange(new CChangesEndnotePos(this, before, place));
  },
  SetEndnotePr(props: CKweFootnotePr, isAll = false): void {
    const change = (section: SectPr): void => {
      if (props.NumStart !== undefined) section.SetEndnoteNumStart(props.NumStart);
      if (props.NumRestart !== undefined) section.SetEndnoteNumRestart(props.NumRestart);
      if (props.NumFormat !== undefined) section.SetEndnoteNumFormat(props.NumFormat);
    };
    // Handed over apart from the section changes, so that the position is set once and not again
    // for each section.
    const placeAll = (): void => {
      if (props.Pos !== undefined) this.placeEndnotes(props.Pos);
    };
    this.changeNoteSections(historydescription_Document_SetEndnotePr, isAll, change, placeAll);
  },

  changeNoteSections(
    description: TextStepCode,
    isAll: boolean,
    change: (section: SectPr) => void,
    changeAll?: () => void,
  ): void {
    const { SectionsInfo: sections } = this;
    const all = Array.from({ length: sections.GetSectionsCount() }, (_, index) => sections.GetSectPrByIndex(index)!);
    const changed = isAll ? all : [this.GetCurrentSectPr()];
    // `changeAll` and the sections share one edit. Without `isAll` only the current section
    // changes, yet `changeAll` still runs for the whole document.
    const make = (): void => {
      changeAll?.();
      for (const section of changed) change(section);
    };
    this.edit(description, make, undefined, { changeType: changestype_Document_SectPr });
  },
});
