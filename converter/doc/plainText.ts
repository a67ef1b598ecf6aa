import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { refuseEncrypted } from './FileInformation.ts';

const signature = 0xa5dc;
const wasSavedInHaste = 4;

function paragraphsOf(text: string): XmlElement[] {
  const paragraphs: XmlElement[] = [];
  let content: XmlElement[] = [];
  let letters = '';
  // Of fields the results are shown, not their codes.
  const isCode: boolean[] = [];
  const endLetters = (): void => {
    if (letters) content.push(xml('w:t', { 'xml:space': 'preserve' }, letters));
    letters = '';
  };
  for (const letter of `${text}\r`) {
    const code = letter.charCodeAt(0);
    if (code === 19) isCode.push(true);
    else if (code === 20) isCode[isCode.length - 1] = false;
    else if (code === 21) isCode.pop();
    else if (code === 7 || code === 12 || code === 13) {
      endLetters();
      paragraphs.push(xml('w:p', {}, content.length > 0 ? xml('w:r', {}, content) : undefined));
      content = [];
    } else if (isCode.includes(true)) continue;
    else if (code === 9 || code === 11) {
      endLetters();
      content.push(xml(code === 9 ? 'w:tab' : 'w:br'));
    } else if (code >= 32) letters += letter;
  }
  return paragraphs;
}

/** Editions before 97 keep their text in one piece of narrow letters: the text alone is read. */
export function makePlainPackage(main: Bytes, log: (line: string) => void): Uint8Array {
  if (main.u16(0) !== signature || main.u16(10) & wasSavedInHaste) {
    throw new DamagedFileError('the document is of an edition before 97 that cannot be read');
  }
  refuseEncrypted(main);
  const target = new TargetPackage('/word', () => undefined, log);
  const { filename, contentType, relationType } = Types.mainDocument;
  target.linksOf('/').relate(relationType, filename);
  const paragraphs = paragraphsOf(main.narrowLetters(main.u32(24), main.u32(52)));
  target.addXml(filename, contentType, xml('w:document', {}, xml('w:body', {}, paragraphs)));
  return target.save();
}
