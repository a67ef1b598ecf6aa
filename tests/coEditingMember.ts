/*
 * Opens one text in an editor model with its own history and co-editing state, so that a test can
 * drive several people against each other. The constructor builds a docx from the body markup,
 * converts it to the editor's binary form and loads that; select then sets the cursor or selection
 * on which the commands act. What the engine wants to send piles up in sent until the caller takes
 * it, and text and binary read the state back for comparison.
 */
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { resetIds, setHistory } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { CCollaborativeEditing } from '#pravik/common/history/coediting/CollaborativeEditing.ts';
import type { EditorMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import '#pravik/word/index.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import { ParaTextPr } from '#pravik/word/properties/ParaTextPr.ts';
import { runsOf } from './editing.ts';
import { useFontPack } from './fontPack.ts';

// One of several people who have a text open. Each needs an engine of their own: import this anew for each.

const store = { has: () => false, write: () => undefined };

export class Member {
  readonly document: CDocument;
  readonly history: CHistory;
  readonly shared: CCollaborativeEditing;
  readonly sent: EditorMessage[] = [];

  constructor(
    readonly name: string,
    body: string,
  ) {
    // Ids start over before the document is made, so that members who open the same body give the
    // same ids to the same objects.
    resetIds();
    this.document = new CDocument();
    this.history = new CHistory(this.document);
    new BinaryFileReader(this.document).Read(docxToBinary(makeDocx({ body }), store, () => undefined));
    this.document.RecalculateAllAtOnce(true);
    // The history becomes the global one only after reading and the first layout, so that loading
    // the text does not count as this member's own edit.
    setHistory(this.history);
    this.shared = new CCollaborativeEditing(this.history, this.document, (message) => this.sent.push(message));
    const participants = ['a', 'b', 'c'].map((member) => ({
      member,
      user: { id: member, name: member },
      rights: 'edit' as const,
    }));
    this.shared.receive({ type: 'session', member: name, participants, index: 0, hasChat: false, hasVersions: false });
  }

  /**
   * The paragraph number wraps round: with 3 paragraphs, 7 picks the one at index 1. A length of 0
   * leaves a plain cursor at the offset.
   */
  select(paragraph: number, offset: number, length: number): void {
    const { document } = this;
    document.RemoveSelection();
    const all = document.GetAllParagraphs({ All: true });
    const one = all[paragraph % all.length]!;
    one.Set_ParaContentPos(one.placeAtDistance(offset));
    one.Document_SetThisElementCurrent(false);
    for (let left = length; left > 0; left--) document.onTarget('MoveCursorRight', true, false);
  }

  readonly commands = {
    type: (text: string) => this.document.EnterText(text),
    enter: () => this.document.AddNewParagraph(),
    remove: (direction: number) => this.document.removeAtCursor(direction, false),
    bold: (Bold: boolean) =>
      this.document.edit(0, () => this.document.onTarget('AddToParagraph', new ParaTextPr({ Bold }))),
    align: (kind: number) => this.document.edit(0, () => this.document.onTarget('SetParagraphAlign', kind)),
    undo: () => this.document.Document_Undo(),
    redo: () => this.document.Document_Redo(),
  };

  get text(): string {
    return this.document
      .GetAllParagraphs({ All: true })
      .map((paragraph) => runsOf(paragraph))
      .join('/');
  }
  get binary(): string {
    return new BinaryFileWriter(this.document).GetResult().toString();
  }
}

export { useFontPack };
