import * as steps from '../base/codes/historyDescriptions.ts';

/** What a command does to a text. Whoever may refuse it, or has to follow it, asks for this. */
export interface TextStep {
  /**
   * A lock keeps the `text` and its `look`; each of the `letters` that people type or take away asks for it. An `element`
   * has a lock of its own, and what belongs to the `document` none.
   */
  readonly changes: 'letters' | 'text' | 'look' | 'comments' | 'element' | 'document';
  /** It takes away what is selected; without a selection, what stands before the cursor (-1) or behind it (1). */
  readonly removes?: -1 | 0 | 1;
  /** It puts something else than letters in the place of what is selected. */
  readonly isInsertion?: true;
  /** It writes where the cursor is. */
  readonly isTyping?: true;
  /** People do it while they write into a form. */
  readonly isFilling?: true;
  /** Selected drawings are meant, too, and stay selected. */
  readonly isForDrawings?: true;
  /** It does nothing where there are no letters. */
  readonly isForLetters?: true;
  /** On a slide, it needs no cursor in a text. */
  readonly isAnywhere?: true;
  /** It changes the cells of a table: what stands in them may be locked. */
  readonly isOfCells?: true;
  /** It counts from the widths that the layout has given to what is at the cursor. */
  readonly isMeasured?: true;
}

const insertion = { changes: 'text', isInsertion: true } as const satisfies TextStep;
const text = { changes: 'text' } as const satisfies TextStep;
const look = { changes: 'look' } as const satisfies TextStep;
const lookOfDrawings = { changes: 'look', isForDrawings: true } as const satisfies TextStep;
const comments = { changes: 'comments' } as const satisfies TextStep;
const element = { changes: 'element' } as const satisfies TextStep;
const document = { changes: 'document' } as const satisfies TextStep;
const correction = { changes: 'letters', isFilling: true } as const satisfies TextStep;

/** By the numbers that the steps have in the history. Nothing else is done to a text. */
const textSteps = {
  // What has no name.
  0: document,

  // Letters, and what follows from them
  [steps.historydescription_Document_AddLetter]: { changes: 'letters', removes: 0, isTyping: true, isFilling: true },
  [steps.historydescription_Document_CompositeInput]: { changes: 'letters', isTyping: true, isFilling: true },
  [steps.historydescription_Document_CompositeInputReplace]: correction,
  [steps.historydescription_Document_BackSpaceButton]: { changes: 'letters', removes: -1, isFilling: true },
  [steps.historydescription_Document_DeleteButton]: { changes: 'letters', removes: 1, isFilling: true },
  [steps.historydescription_Document_Cut]: { changes: 'letters', removes: 0, isFilling: true },
  [steps.historydescription_Document_AutoCorrectCommon]: correction,
  [steps.historydescription_Document_AutoCorrectFirstLetterOfSentence]: correction,
  [steps.historydescription_Document_AutoCorrectHyphensWithDash]: correction,
  [steps.historydescription_Document_AutoCorrectSmartQuotes]: correction,
  [steps.historydescription_Document_AutoCorrectMath]: { changes: 'letters' },

  // Text
  [steps.historydescription_Document_EnterButton]: { changes: 'text', removes: 0, isTyping: true, isFilling: true },
  [steps.historydescription_Document_Paste]: { changes: 'text', removes: 0, isTyping: true, isFilling: true },
  [steps.historydescription_Document_AddSymbol]: { ...insertion, isFilling: true },
  [steps.historydescription_Document_AddTextWithProperties]: { ...insertion, isFilling: true },
  [steps.historydescription_Document_ReplaceCurrentWord]: { changes: 'text', isFilling: true },
  [steps.historydescription_Document_ChangeTextCase]: {
    changes: 'text',
    isFilling: true,
    isForDrawings: true,
    isForLetters: true,
  },
  [steps.historydescription_Document_AddAddinField]: insertion,
  [steps.historydescription_Document_AddComplexField]: insertion,
  [steps.historydescription_Document_AddContentControl]: insertion,
  [steps.historydescription_Document_AddCrossRef]: insertion,
  [steps.historydescription_Document_AddDateTimeField]: insertion,
  [steps.historydescription_Document_AddDropCap]: insertion,
  [steps.historydescription_Document_AddEquation]: insertion,
  [steps.historydescription_Document_AddFormTextField]: insertion,
  [steps.historydescription_Document_AddMailMergeField]: insertion,
  [steps.historydescription_Document_AddMathML]: insertion,
  [steps.historydescription_Document_AddPageNumber]: insertion,
  [steps.historydescription_Document_AddSectionBreak]: insertion,
  [steps.historydescription_Document_AddTable]: { ...insertion, isMeasured: true },
  [steps.historydescription_Document_AddTableFormula]: insertion,
  [steps.historydescription_Document_AddTableOfContents]: insertion,
  [steps.historydescription_Document_ConvertTextToTable]: { ...insertion, isMeasured: true },
  [steps.historydescription_Presentation_AddDrawing]: insertion,
  [steps.historydescription_Document_AddElementToOutline]: text,
  [steps.historydescription_Document_AddEndnote]: text,
  [steps.historydescription_Document_AddFootnote]: text,
  [steps.historydescription_Document_ChangeTableFormula]: text,
  [steps.historydescription_Document_ConvertMathDisplayMode]: text,
  [steps.historydescription_Document_ConvertNotes]: text,
  [steps.historydescription_Document_EditComplexFieldInstruction]: text,
  [steps.historydescription_Document_RemoveAllFootnotes]: text,
  [steps.historydescription_Document_RemoveComplexFieldWrapper]: text,
  [steps.historydescription_Document_RemoveTableOfContents]: text,
  [steps.historydescription_Document_SetMathProps]: text,
  [steps.historydescription_Document_ConvertMathView]: { changes: 'text', isAnywhere: true },
  [steps.historydescription_Document_EditTable]: {
    changes: 'text',
    isOfCells: true,
    isAnywhere: true,
    isMeasured: true,
  },

  // Its look
  [steps.historydescription_Document_FormatText]: { changes: 'look', isForDrawings: true, isForLetters: true },
  [steps.historydescription_Document_ClearFormatting]: lookOfDrawings,
  [steps.historydescription_Document_FormatParagraph]: lookOfDrawings,
  [steps.historydescription_Document_PasteFormatting]: lookOfDrawings,
  [steps.historydescription_Document_SetHyperlink]: lookOfDrawings,
  [steps.historydescription_Document_SetList]: lookOfDrawings,
  [steps.historydescription_Document_SetStyle]: lookOfDrawings,
  [steps.historydescription_Presentation_SetParagraphNumbering]: lookOfDrawings,
  [steps.historydescription_Document_AutomaticListAsType]: look,
  [steps.historydescription_Document_ChangeOutlineLevel]: look,
  [steps.historydescription_Document_RemoveFrame]: look,
  [steps.historydescription_Document_SetFrame]: look,
  [steps.historydescription_Document_SetParagraphAlignHotKey]: look,

  // Comments
  [steps.historydescription_Document_AddComment]: comments,
  [steps.historydescription_Document_ChangeComment]: comments,
  [steps.historydescription_Document_RemoveComment]: comments,

  // What has locks of its own, or looks for them
  [steps.historydescription_Document_AcceptAllRevisionChanges]: element,
  [steps.historydescription_Document_AcceptRevisionChange]: element,
  [steps.historydescription_Document_AcceptRevisionChangesBySelection]: element,
  [steps.historydescription_Document_ChangeContentControl]: element,
  [steps.historydescription_Document_ConvertFormFixedType]: element,
  [steps.historydescription_Document_SetContentControlText]: element,
  [steps.historydescription_Document_StretchFormToCell]: element,
  [steps.historydescription_Document_DragText]: element,
  [steps.historydescription_Document_FillForms]: element,
  [steps.historydescription_Document_MarkForms]: element,
  [steps.historydescription_Document_MoveContentControl]: element,
  [steps.historydescription_Document_RejectAllRevisionChanges]: element,
  [steps.historydescription_Document_RejectRevisionChange]: element,
  [steps.historydescription_Document_RejectRevisionChangesBySelection]: element,
  [steps.historydescription_Document_RemoveContentControl]: element,
  [steps.historydescription_Document_SetContentControlTextPlaceholder]: element,
  [steps.historydescription_Document_ReplaceAll]: { changes: 'element', isAnywhere: true },
  [steps.historydescription_Document_ReplaceSingle]: { changes: 'element', isAnywhere: true },

  // The document
  [steps.historydescription_Document_AddBookmark]: document,
  [steps.historydescription_Document_AddHdrFtr]: document,
  [steps.historydescription_Document_ChangeHdrFtr]: document,
  [steps.historydescription_Document_SetFootnotePr]: document,
  [steps.historydescription_Document_SetEndnotePr]: document,
  [steps.historydescription_Document_AddNewStyle]: document,
  [steps.historydescription_Document_ChangeFormRoles]: document,
  [steps.historydescription_Document_CompareDocuments]: document,
  [steps.historydescription_Document_Docxf_To_Docx]: document,
  [steps.historydescription_Document_MergeDocuments]: document,
  [steps.historydescription_Document_RemoveBookmark]: document,
  [steps.historydescription_Document_RemoveHdrFtr]: document,
  [steps.historydescription_Document_RemoveStyle]: document,
  [steps.historydescription_Document_SetAutoHyphenation]: document,
  [steps.historydescription_Document_SetConsecutiveHyphenLimit]: document,
  [steps.historydescription_Document_SetHdrFtrBounds]: document,
  [steps.historydescription_Document_SetHyphenateCaps]: document,
  [steps.historydescription_Document_SetLineNumbersProps]: document,
  [steps.historydescription_Document_SetMathSettings]: document,
  [steps.historydescription_Document_SetPageBorders]: document,
  [steps.historydescription_Document_SetPageColor]: document,
  [steps.historydescription_Document_SetSectionProps]: document,
  [steps.historydescription_Document_SetWatermark]: document,
  [steps.historydescription_Document_UpdateFields]: document,
  [steps.historydescription_Presentation_ChangeBackground]: document,
} as const satisfies Readonly<Record<number, TextStep>>;

export type TextStepCode = keyof typeof textSteps;

/** What a lock of the text keeps from happening. */
export const isKeptByLocks = ({ changes }: TextStep): boolean => changes === 'text' || changes === 'look';
/** The same with letters, which ask the controls that stand in their line themselves. */
export const isOfText = (step: TextStep): boolean => step.changes === 'letters' || isKeptByLocks(step);

/** What a step does to a text; nothing where it isn't one of texts. */
export function textStepOf(code: TextStepCode): TextStep;
export function textStepOf(code: number | undefined): TextStep | undefined;
export function textStepOf(code: number | undefined): TextStep | undefined {
  return code === undefined ? undefined : (textSteps as Readonly<Record<number, TextStep>>)[code];
}

/** Whether a step takes text away and puts nothing in its place. */
export const isRemoval = (code: number): boolean => {
  const step = textStepOf(code);
  return step?.removes !== undefined && !step.isTyping;
};
