import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { TargetPackage } from '../../package/TargetPackage.ts';
import { xml } from '../../xml/XmlElement.ts';
import { takeInformation } from '../base/information.ts';
import { OdfPackage } from '../base/OdfPackage.ts';
import { stylesRoot, tabDistance } from './namedStyles.ts';
import { Sections } from './Sections.ts';
import { Story } from './Story.ts';
import { mainPart, TextDocument } from './TextDocument.ts';

/** An open-document text as a package of the open standard. */
export function odtToPackage(bytes: Uint8Array, log: (line: string) => void): Uint8Array {
  const pack = new OdfPackage(bytes, log);
  const text = pack.body('office:text');
  const file = new TargetPackage('/word', pack.pictures.source, log);
  file.linksOf('/').relate(Types.mainDocument.relationType, mainPart);
  const document = new TextDocument(pack, file);
  const story = new Story(document, pack.contentStyles, file.linksOf(mainPart));
  const sections = new Sections(story);
  // All pages have the colour of the first ones, and their line above the notes.
  const { background, separator } = sections;
  const body = story.body(text.children, sections);
  if (body.children.at(-1)?.name !== 'w:p') body.add(xml('w:p'));
  body.add(sections.element());
  const settings = xml(
    'w:settings',
    {},
    background ? xml('w:displayBackgroundShape') : undefined,
    sections.areMirrored ? xml('w:mirrorMargins') : undefined,
    document.changes.areTracked ? xml('w:trackRevisions') : undefined,
    xml('w:defaultTabStop', { 'w:val': tabDistance(pack.contentStyles) }),
    pack.contentStyles.hyphenates ? xml('w:autoHyphenation') : undefined,
    sections.hasEvenPages ? xml('w:evenAndOddHeaders') : undefined,
    xml(
      'w:compat',
      {},
      pack.setting('AddParaTableSpacing') === 'false' ? undefined : xml('w:doNotUseHTMLParagraphAutoSpacing'),
      xml('w:compatSetting', {
        'w:name': 'compatibilityMode',
        'w:uri': 'http://schemas.microsoft.com/office/word',
        'w:val': 15,
      }),
    ),
  );
  document.finish(stylesRoot(pack.contentStyles, document.habits, document.numbering), settings, separator);
  file.addXml(
    mainPart,
    Types.mainDocument.contentType,
    xml('w:document', {}, background ? xml('w:background', { 'w:color': background }) : undefined, body),
  );
  takeInformation(pack, file);
  return file.save();
}
