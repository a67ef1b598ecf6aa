import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import type { TextStep } from '../../common/history/textSteps.ts';
import { commonAnswer, inWholeText } from '../../common/interaction/commands/textCommands.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { HyperlinkSettings } from '../fields/hyperlinkSettings.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

// What commands on texts mean while drawings are selected, and no text in them has the cursor.

/** They format all that the drawings say. Where these say nothing, the paragraphs that they stand in are meant. */
const paragraphCommands = new Set([
  'SetParagraphAlign',
  'SetParagraphBidi',
  'SetParagraphBorders',
  'SetParagraphContextualSpacing',
  'SetParagraphIndent',
  'SetParagraphKeepLines',
  'SetParagraphKeepNext',
  'SetParagraphShd',
  'SetParagraphSpacing',
  'SetParagraphStyle',
  'SetParagraphTabs',
  'SetParagraphWidowControl',
  'IncreaseDecreaseIndent',
]);
/** In a document, they move the paragraph with the drawing. */
const indentCommands = new Set(['SetParagraphIndent', 'IncreaseDecreaseIndent']);
const textCommands = new Set([
  'ClearParagraphFormatting',
  'IncreaseDecreaseFontSize',
  'PasteFormatting',
  'SetParagraphPr',
]);
/** They tell what all texts share. */
const comparedAnswers = new Set(['GetCalculatedParaPr', 'GetCalculatedTextPr']);

type Command = (...values: readonly unknown[]) => unknown;
type Commanded = Readonly<Record<string, Command>>;

/** The document, as far as it tells of its drawings. */
export interface DrawingsOwner {
  readonly CurPage: number;
  getGraphicController(page: number): DrawingObjectsController | null;
  /** What the selected drawings say and people may change. */
  getSelectedTexts(): CDocumentContentBase[];
  IsDocumentEditor(): boolean;
}

/** Whether drawings are selected, and none of them has letters. */
export function areLetterless(owner: DrawingsOwner): boolean {
  const controller = owner.getGraphicController(owner.CurPage);
  return controller?.hasDrawings() === true && !owner.getSelectedTexts().length && !controller.getPartsTextPr();
}

/** Whether a step is for letters where there are none: it would leave something to undo that nobody sees. */
export const hasNoLetters = (owner: DrawingsOwner, { isForLetters }: TextStep): boolean =>
  isForLetters === true && areLetterless(owner);

function paragraphsAround(drawings: readonly CGraphicObjectBase[]): Set<Paragraph> {
  const paragraphs = drawings.map((drawing) => getParaDrawing(drawing)?.Get_ParentParagraph() ?? null);
  return new Set(paragraphs.filter((paragraph) => paragraph !== null));
}

function formatTexts(owner: DrawingsOwner, controller: DrawingObjectsController, name: string, values: unknown[]) {
  const texts = indentCommands.has(name) && owner.IsDocumentEditor() ? [] : owner.getSelectedTexts();
  for (const text of texts) inWholeText(text, name, values);
  if (controller.formatParts(name, values)) return;
  if (texts.length || !paragraphCommands.has(name)) return;
  for (const paragraph of paragraphsAround(controller.getSelectedArray()))
    (paragraph as unknown as Commanded)[name]!(...values);
}

/** Commands on the drawings themselves. */
const objectCommands: Readonly<Record<string, (controller: DrawingObjectsController, ...values: never[]) => unknown>> =
  {
    CanAddHyperlink: (controller, isCheckingInside?: boolean) => controller.hyperlinkCanAdd(isCheckingInside),
    IsCursorInHyperlink: (controller) => controller.hyperlinkCheck(),
    AddHyperlink: (controller, settings: HyperlinkSettings) => controller.hyperlinkAdd(settings),
    ModifyHyperlink: (controller, settings: HyperlinkSettings) => controller.hyperlinkModify(settings),
    RemoveHyperlink: (controller) => controller.hyperlinkRemove(),
    GetFormattingPasteData: (controller, isCalculated?: boolean) => controller.getFormatPainterData(isCalculated),
  };

/** Gives a command to the selected drawings. Null where it is not for them, but for the text with the cursor. */
export function commandDrawings(owner: DrawingsOwner, name: string, values: unknown[]): { answer: unknown } | null {
  const isFormatting = paragraphCommands.has(name) || textCommands.has(name);
  const isLook = name === 'AddToParagraph' && values[0] instanceof ParaTextPr;
  const isList = name === 'GetCurrentParagraph' && Array.isArray(values[1]);
  const isCompared = comparedAnswers.has(name);
  const command = Object.hasOwn(objectCommands, name) ? objectCommands[name] : undefined;
  if (!(isFormatting || isLook || isList || isCompared || command)) return null;
  const controller = owner.getGraphicController(owner.CurPage);
  if (!controller?.hasDrawings()) return null;
  if (command) return { answer: command(controller, ...(values as never[])) };
  if (isFormatting || isLook) {
    formatTexts(owner, controller, name, values);
    return { answer: undefined };
  }
  const texts = owner.getSelectedTexts();
  const ofParts = name === 'GetCalculatedTextPr' && !texts.length ? controller.getPartsTextPr() : null;
  if (ofParts) return { answer: ofParts };
  if (!texts.length) return null;
  if (!isList) return { answer: commonAnswer(texts, name) };
  for (const text of texts) inWholeText(text, name, values);
  return { answer: null };
}
