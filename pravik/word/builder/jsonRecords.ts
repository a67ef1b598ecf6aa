import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { WriterToJSON } from '../../exchange/json/index.ts';

/** The styles that the writer has come across, for whoever wants them. */
export const withStyles = (writer: WriterToJSON, isWanted: boolean): object =>
  isWanted ? { styles: writer.SerStylesForWrite() } : {};

/** Text on slides has a form of its own. */
export function textPrToJson(textPr: CTextPr, hasStyles: boolean): string {
  const writer = new WriterToJSON();
  const json = writer.isWord ? writer.SerTextPr(textPr) : writer.SerTextPrDrawing(textPr);
  return JSON.stringify({ ...json, ...withStyles(writer, hasStyles), type: 'textPr' });
}

export function paraPrToJson(paraPr: CParaPr, hasStyles: boolean): string {
  const writer = new WriterToJSON();
  const json = writer.isWord ? writer.SerParaPr(paraPr) : writer.SerParaPrDrawing(paraPr);
  return JSON.stringify({ ...json, ...withStyles(writer, hasStyles), type: 'paraPr' });
}
