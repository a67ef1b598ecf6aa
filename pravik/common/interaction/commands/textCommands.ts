import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { Addable } from '../../../word/paragraph/paragraphEditing.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import { CTextFormattingPasteData } from '../../formatting/text/CTextFormattingPasteData.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../formatting/text/ParaTextPr.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { drawingOfText, isTextFixed, textsOf } from '../../shapes/objects/text/drawingTexts.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { leavesOf } from './drawingTraits.ts';

type Commands = {
  [Name in keyof CDocumentContentBase as CDocumentContentBase[Name] extends (...args: never[]) => unknown
    ? Name
    : never]: CDocumentContentBase[Name];
};
type Name = keyof Commands;

interface Comparable {
  Compare(other: Comparable): Comparable;
}

/** Runs a command on the whole of a text. */
export function inWholeText(text: CDocumentContentBase, name: string, values: readonly unknown[]): unknown {
  text.SetApplyToAll(true);
  try {
    return (text as unknown as Record<string, (...values: readonly unknown[]) => unknown>)[name]!(...values);
  } finally {
    text.SetApplyToAll(false);
  }
}

/** What all texts answer alike. */
export function commonAnswer(texts: readonly CDocumentContentBase[], name: string): unknown {
  const [first, ...others] = texts.map((text) => inWholeText(text, name, []) as Comparable | null);
  return others.reduce((all, one) => (all && one ? all.Compare(one) : (all ?? one)), first ?? null);
}

/**
 * Commands on the text in drawings: on that with the cursor, or else on all that the selected drawings say. The caller has
 * opened the step to undo.
 */
export const textCommands = methodsOf<DrawingObjectsController>()({
  /** What the selected drawings say and people may change. None of it has the cursor. */
  getSelectedTexts(): CDocumentContentBase[] {
    if (!this.drawingObjects.canEdit() || !this.hasDrawings()) return [];
    return [...textsOf(this.getSelectedArray())].filter((text) => !isTextFixed(text));
  },

  /** Formats the letters in charts. These are no texts: each part says how its letters look. */
  formatParts(name: string, values: readonly unknown[]): boolean {
    const [value] = values;
    const isLook = name === 'AddToParagraph' && value instanceof ParaTextPr;
    const isPasted = name === 'PasteFormatting' && value instanceof CTextFormattingPasteData;
    if (!isLook && !isPasted && name !== 'IncreaseDecreaseFontSize') return false;
    const charts = this.hasDrawings() ? leavesOf(this.getSelectedArray()).flatMap(({ parts }) => parts ?? []) : [];
    for (const parts of charts) {
      if (isLook) parts.formatText(value.Value);
      else if (isPasted) parts.pasteTextPr(value.TextPr ?? new CTextPr());
      else parts.changeFontSize(value === true);
    }
    return charts.length > 0;
  },
  /** How the letters in the selected charts look. */
  getPartsTextPr(): CTextPr | null {
    const charts = this.hasDrawings() ? leavesOf(this.getSelectedArray()).flatMap(({ parts }) => parts ?? []) : [];
    const [first, ...others] = charts.flatMap((parts) => parts.getTextPr() ?? []);
    return others.reduce((all, one) => all.Compare(one), first ?? null) ?? null;
  },

  commandTexts<Command extends Name>(name: Command, ...values: Parameters<Commands[Command]>): boolean {
    const target = this.getTargetDocContent();
    const texts = target ? [target] : this.getSelectedTexts();
    const isInParts = !target && this.formatParts(name, values);
    if (target) (target[name] as (...values: unknown[]) => unknown)(...values);
    else for (const text of texts) inWholeText(text, name, values);
    for (const text of texts) {
      const shape = drawingOfText(text);
      if (shape instanceof CShape) shape.checkExtentsByDocContent();
    }
    return texts.length > 0 || isInParts;
  },

  /** Formats the text. Anything else goes to the cursor, which the one selected shape gets for that. */
  paragraphAdd(item: Addable, isRecalculate = false): boolean {
    const isReady = item instanceof ParaTextPr || this.getTargetDocContent() || this.startEditTextCurrentShape();
    return Boolean(isReady) && this.commandTexts('AddToParagraph', item, isRecalculate);
  },

  getParagraphParaPr(): CParaPr | null {
    const target = this.getTargetDocContent();
    return target
      ? target.GetCalculatedParaPr()
      : (commonAnswer(this.getSelectedTexts(), 'GetCalculatedParaPr') as CParaPr | null);
  },

  getParagraphTextPr(): CTextPr | null {
    const target = this.getTargetDocContent();
    return target
      ? target.GetCalculatedTextPr()
      : ((commonAnswer(this.getSelectedTexts(), 'GetCalculatedTextPr') as CTextPr | null) ?? this.getPartsTextPr());
  },
});
