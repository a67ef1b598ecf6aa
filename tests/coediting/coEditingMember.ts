/*
 * Opens a text as one participant and offers the editing commands that a co-editing test mixes at
 * random or by hand. The base class holds the history, the session and the sent messages, while
 * this one supplies the conversion, the reader and the ways to select, edit and compare. A test
 * calls select first, since the commands work at the cursor or on the selection it leaves.
 */
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { c_oKweSectionBreakType } from '#pravik/common/base/codes/binary/documentProperties.ts';
import { historydescription_Document_Cut } from '#pravik/common/base/codes/historyDescriptions.ts';
import { finish } from '#pravik/common/base/steps.ts';
import '#pravik/word/index.ts';
import type { CTextPr } from '#pravik/common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '#pravik/common/formatting/text/ParaTextPr.ts';
import { CHyperlinkProperty } from '#pravik/common/interaction/CHyperlinkProperty.ts';
import { CCommentData } from '#pravik/word/annotations/CCommentData.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { fingerprintOfText } from '#pravik/word/binary/documentFingerprint.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import { runsOf } from '../editing.ts';
import { useFontPack } from '../fontPack.ts';
import { made, Person, store } from './coEditingPerson.ts';

/** What an editor reads of a text file, or of the body of one. */
export const openText = (body: string | Uint8Array): Uint8Array =>
  docxToBinary(typeof body === 'string' ? makeDocx({ body }) : body, store, () => undefined);

/** Somebody who has a text open. */
export class Member extends Person {
  /**
   * Passing opened lets a caller convert a file once with openText and give the bytes to several
   * members; body is then ignored.
   */
  constructor(name: string, body: string | Uint8Array, opened = openText(body)) {
    super(name, made(CDocument), (document) => {
      new BinaryFileReader(document).Read(opened);
      // This belongs to the reading, while the global history is still null as made left it, so
      // the added styles are part of the opened document and not an edit of this member.
      document.Styles!.AddMissingStyles();
    });
  }

  /**
   * The paragraph number is taken modulo the count, so any whole number from 0 up finds a
   * paragraph: 5 among 4 gives index 1.
   */
  readonly select = (paragraph: number, offset: number, length: number): void => {
    const { document } = this;
    document.RemoveSelection();
    const all = document.GetAllParagraphs({ All: true });
    const one = all[paragraph % all.length]!;
    one.Set_ParaContentPos(one.placeAtDistance(offset));
    one.Document_SetThisElementCurrent(false);
    for (let left = length; left > 0; left--) document.onTarget('MoveCursorRight', true, false);
  };

  readonly commands = {
    type: (text: string) => this.document.EnterText(text),
    enter: () => this.document.AddNewParagraph(),
    remove: (direction: number) => this.document.removeAtCursor(direction, false),
    cut: () => this.document.edit(historydescription_Document_Cut, () => this.document.removeTaken()),
    // this.commands is looked up when the command runs, by which time the field has been set, so
    // one entry can call another.
    bold: (Bold: boolean) => this.commands.look({ Bold }),
    look: (look: Partial<CTextPr>) =>
      this.document.edit(0, () => this.document.onTarget('AddToParagraph', new ParaTextPr(look))),
    align: (kind: number) => this.document.edit(0, () => this.document.onTarget('SetParagraphAlign', kind)),
    list: (kind: 'bullet' | 'number') => this.document.SwitchList(kind),
    table: () => this.document.AddTable(2, 2),
    row: () => this.document.EditTable('AddTableRow', false),
    removeRow: () => this.document.EditTable('RemoveTableRow'),
    section: () => this.document.AddSectionBreak(c_oKweSectionBreakType.NextPage),
    note: () => this.document.AddFootnote(),
    comment: () => {
      // The text is the same for everybody; the user name tells whose comment it is.
      const data = Object.assign(new CCommentData(), { m_sText: 'why?', m_sUserName: this.name });
      this.document.edit(0, () => void this.document.AddComment(data));
    },
    link: () =>
      this.document.edit(0, () =>
        this.document.onTarget('AddHyperlink', new CHyperlinkProperty({ Value: 'https://a.org' })),
      ),
    undo: () => this.document.Document_Undo(),
    redo: () => this.document.Document_Redo(),
  };

  /**
   * Paragraphs are divided by a slash, so splitting or merging them shows even when the letters
   * stay the same.
   */
  get text(): string {
    return this.document
      .GetAllParagraphs({ All: true })
      .map((paragraph) => runsOf(paragraph))
      .join('/');
  }
  get binary(): string {
    return new BinaryFileWriter(this.document).GetResult().toString();
  }
  get fingerprint(): string {
    return finish(fingerprintOfText(this.document));
  }
}

export { useFontPack };
