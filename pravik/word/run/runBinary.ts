/*
 * Writes a run with its formatting, review mark and elements to a binary stream, and fills a run
 * from one. Both methods must keep the same order of fields, since nothing in the stream names
 * them. The object type is written first but not read here: the caller has to have taken it
 * before.
 */
import { editor, g_oTableId } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { ReadRunElementFromBinary } from './elements/readElement.ts';
import type { ParaRun } from './ParaRun.ts';

export const runBinary = methodsOf<ParaRun>()({
  Write_ToBinary2(writer: CMemory): void {
    // Where there is a StartState, paragraph, formatting and content come from it, but Type, Id
    // and review mark from the run as it is now.
    const { Paragraph: paragraph, Pr, Content } = this.StartState ?? this;
    writer.WriteLong(this.objectType);
    writer.WriteLong(this.Type);
    writer.WriteString2(this.Id);
    writer.WriteString2(paragraph?.Get_Id() ?? '');
    Pr.Write_ToBinary(writer);
    // The flag says that there is no review mark; reading turns it round in the same way.
    writer.WriteBool(!this.ReviewInfo);
    this.ReviewInfo?.Write_ToBinary(writer);
    writer.WriteLong(Content.length);
    for (const element of Content) element.Write_ToBinary(writer);
  },

  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Type: reader.GetLong(), Id: reader.GetString2() });
    const paragraphId = reader.GetString2();
    this.Paragraph = paragraphId ? g_oTableId.Get_ById<Paragraph>(paragraphId) : null;
    this.Pr = new CTextPr();
    this.Pr.Read_FromBinary(reader);
    this.ReviewInfo = reader.GetBool() ? undefined : ReviewInfo.fromBinary(reader);
    // IsMathRun is asked only after Type has been read, and before any element is.
    if (this.IsMathRun()) this.startMathRun();
    const elements: CRunElementBase[] = [];
    // Ends with the stream, too, should the count promise more than it holds. Elements that cannot
    // be made are left out.
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const element = ReadRunElementFromBinary(reader);
      if (element) elements.push(element);
    }
    // Text of slides and sheets comes with the changes that filled it.
    if (editor?.isPresentationEditor || editor?.isSpreadsheetEditor) return;
    this.Content = elements;
    for (const element of elements) element.SetParent?.(this);
  },
});
