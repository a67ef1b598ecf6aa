/*
 * Builds a text body with new body properties, puts a non-empty string into a run of its first
 * paragraph, and sets the owner as parent last.
 */
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CTextBody } from '../../shapes/objects/text/CTextBody.ts';

/** The text of a title or a label. */
export function CreateTextBodyFromString(text: string, _drawingDocument: object | null, owner: object): CTextBody {
  const body = new CTextBody();
  body.setBodyPr(new CBodyPr());
  const paragraph = body.content.GetFirstParagraph()!;
  if (text) {
    const run = paragraph.createRun();
    run.AddText(text);
    paragraph.AddToContent(0, run);
  }
  body.setParent(owner);
  return body;
}
