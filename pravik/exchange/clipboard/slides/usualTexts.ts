import type { TextListStyle } from '../../../common/format/text/TextListStyle.ts';
import { textListStyle } from '../../../common/shapes/binary/textFormatRecords.ts';
import { recordReader, recordSection } from './recordSections.ts';
import type { PayloadSection, SectionReaders } from './slidePayload.ts';

/** What a presentation says of all texts that say nothing themselves: it goes along with what is copied there. */
export interface UsualTexts {
  readonly defaultTextStyle?: TextListStyle | null | undefined;
}

const name = 'UsualTexts';

export const usualTextsSection = (source: UsualTexts | null | undefined): PayloadSection =>
  recordSection(name, source?.defaultTextStyle ? [source.defaultTextStyle] : [], textListStyle);

export const usualTextsReader = (into: TextListStyle[]): SectionReaders => ({
  [name]: recordReader(into, textListStyle),
});
