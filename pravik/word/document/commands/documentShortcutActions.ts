/*
 * Maps the names of shortcut actions to what they do with a document. Each entry is a function
 * that takes the document and calls one of its commands, so the table holds no state and serves
 * any number of documents. Callers look up a name and run what they find; a name without an entry
 * gives undefined and is not handled here.
 */
import { break_Line } from '../../../common/base/codes/paraItems.ts';
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../../common/base/codes/textFormatting.ts';
import { editor } from '../../../common/base/globals.ts';
import type { DocumentAction } from '../../../common/shortcuts/documentShortcuts.ts';
import { CRunBreak } from '../../run/elements/CRunBreak.ts';
import type { CDocument } from '../CDocument.ts';
import { switchCharacterCode } from './characterCodes.ts';

type Action = (document: CDocument) => void;

/**
 * Levels count from 0, so ApplyHeading1 passes 0. ApplyStyle goes by name, hence the way from
 * level to id to name; without styles or a name the key does nothing.
 */
const heading =
  (level: number): Action =>
  (document) => {
    const id = document.Styles?.GetDefaultHeading(level);
    const name = id && document.Styles?.GetName(id);
    if (name) document.ApplyStyle(name);
  };

const actions: Readonly<Partial<Record<DocumentAction, Action>>> = {
  // The editor's own Undo comes first where there is one, and the document's is the fallback; Redo
  // works likewise.
  EditUndo: (document) => (editor?.Undo ? editor.Undo() : document.Document_Undo()),
  EditRedo: (document) => (editor?.Redo ? editor.Redo() : document.Document_Redo()),
  EditSelectAll: (document) => document.SelectAll(),
  Bold: (document) => document.SwitchText('Bold'),
  Italic: (document) => document.SwitchText('Italic'),
  Underline: (document) => document.SwitchText('Underline'),
  Strikeout: (document) => document.SwitchText('Strikeout'),
  Superscript: (document) => document.SwitchVertAlign(vertalign_SuperScript),
  Subscript: (document) => document.SwitchVertAlign(vertalign_SubScript),
  IncreaseFontSize: (document) => document.StepFontSize(true),
  DecreaseFontSize: (document) => document.StepFontSize(false),
  ResetChar: (document) => document.ClearFormatting(false, true),
  ApplyHeading1: heading(0),
  ApplyHeading2: heading(1),
  ApplyHeading3: heading(2),
  LeftPara: (document) => document.SwitchAlignment(align_Left),
  CenterPara: (document) => document.SwitchAlignment(align_Center),
  RightPara: (document) => document.SwitchAlignment(align_Right),
  JustifyPara: (document) => document.SwitchAlignment(align_Justify),
  BulletList: (document) => document.SwitchList('bullet'),
  Indent: (document) => document.StepIndent(true),
  UnIndent: (document) => document.StepIndent(false),
  // True only for a selection that holds something; a bare cursor or an empty selection passes
  // false.
  UpdateFields: (document) => document.UpdateFields(document.IsSelectionUse() && !document.IsSelectionEmpty()),
  InsertPageBreak: (document) => document.addPageBreak(),
  InsertColumnBreak: (document) => document.addColumnBreak(),
  // A new break is made at each call, since every inserted break is an element of its own.
  InsertLineBreak: (document) => document.addAtCursor(new CRunBreak(break_Line)),
  SwitchCharacterCode: switchCharacterCode,
};

/** What the document does at the keys of an action. The other actions are those of the interface. */
export const documentShortcutActions: Readonly<Partial<Record<string, Action>>> = actions;
