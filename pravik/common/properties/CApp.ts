/*
 * Holds the extended properties of a document as a record whose fields are copied, merged and
 * streamed by shared machinery. The numbered table ties stream codes to field names: reading goes
 * through the inherited fromStream, which asks the streamTable getter, while writing passes the
 * same table to writeMainTable. HeadingPairs and TitlesOfParts have no entry in that table, so
 * they live on the object and its numbered fields do not carry them.
 */
import { c_oMainTables } from '../base/codes/binary/mainTables.ts';
import { c_oVariantTypes } from '../base/codes/binary/variantTypes.ts';
import { bool, given, list, local, long, nested, text } from '../base/records/kinds.ts';
import { formatRecord } from '../format/base/formatRecord.ts';
import { CVariant } from './CVariant.ts';
import { StreamFormatRecord } from './StreamFormatRecord.ts';
import {
  type StreamTable,
  type StreamWriter,
  streamBool,
  streamInt,
  streamText,
  writeMainTable,
} from './streamTable.ts';

/** The title of a part of the document, such as a slide. */
export class PartTitle extends formatRecord({ title: text }) {
  static of(title: string): PartTitle {
    return Object.assign(new PartTitle(), { title });
  }
}

// What the program that wrote the document has counted goes back as it came.
const table: StreamTable = {
  attributes: {
    0: ['Template', streamText],
    1: ['Application', streamText],
    2: ['PresentationFormat', streamText],
    3: ['Company', streamText],
    4: ['AppVersion', streamText],
    5: ['TotalTime', streamInt],
    6: ['Words', streamInt],
    7: ['Paragraphs', streamInt],
    8: ['Slides', streamInt],
    9: ['Notes', streamInt],
    10: ['HiddenSlides', streamInt],
    11: ['MMClips', streamInt],
    12: ['ScaleCrop', streamBool],
    13: ['LinksUpToDate', streamBool],
    14: ['SharedDoc', streamBool],
    15: ['HyperlinksChanged', streamBool],
  },
  parts: {
    0: {
      attributes: {
        16: ['Characters', streamInt],
        17: ['CharactersWithSpaces', streamInt],
        18: ['DocSecurity', streamInt],
        19: ['HyperlinkBase', streamText],
        20: ['Lines', streamInt],
        21: ['Manager', streamText],
        22: ['Pages', streamInt],
      },
    },
  },
};

/** The extended properties of a document: what program wrote it, and what it counted. */
export class CApp extends formatRecord(
  {
    Template: text,
    TotalTime: long,
    Words: long,
    Application: text,
    PresentationFormat: text,
    Paragraphs: long,
    // What describes the slides of one presentation is not taken over by another.
    Slides: local(long),
    Notes: local(long),
    HiddenSlides: long,
    MMClips: long,
    ScaleCrop: bool,
    HeadingPairs: given(local(list(nested<CVariant>(() => CVariant))), () => []),
    TitlesOfParts: given(local(list(nested<PartTitle>(() => PartTitle))), () => []),
    Company: text,
    LinksUpToDate: bool,
    SharedDoc: bool,
    HyperlinksChanged: bool,
    AppVersion: text,
    Characters: long,
    CharactersWithSpaces: long,
    DocSecurity: long,
    HyperlinkBase: text,
    Lines: long,
    Manager: text,
    Pages: long,
  },
  StreamFormatRecord,
) {
  /**
   * Read by the inherited fromStream; toStream below names the same table directly, so both
   * directions share one set of codes.
   */
  protected get streamTable(): StreamTable {
    return table;
  }

  kwe_getApplication(): string | undefined {
    return this.Application;
  }

  kwe_getAppVersion(): string | undefined {
    return this.AppVersion;
  }

  /**
   * Overwrites both fields even where a value was read from a file, so calling it on a loaded
   * document replaces the name of the program that wrote it.
   */
  setRequiredDefaults(): void {
    this.Application = 'Pravik';
    this.AppVersion = '1.0000';
  }

  /**
   * Meant for a fresh record: the counters are assigned, but the two lists are pushed to, so a
   * second call would list everything twice.
   */
  createDefaultPresentationEditor(slides: number, themes: number): void {
    this.TotalTime = 0;
    this.Words = 0;
    this.setRequiredDefaults();
    this.PresentationFormat = 'On-screen Show (4:3)';
    this.Paragraphs = 0;
    this.Slides = slides;
    this.Notes = slides;
    this.HiddenSlides = 0;
    this.MMClips = 2;
    this.ScaleCrop = false;
    const { vtLpstr, vtI4 } = c_oVariantTypes;
    // Each name is followed by its count, in the order in which the titles are added below. With 3
    // slides and 1 theme this gives Theme, 1, Slide Titles, 3, and then the titles Theme 1, Slide
    // 1, Slide 2, Slide 3.
    this.HeadingPairs.push(
      CVariant.of(vtLpstr, 'Theme'),
      CVariant.of(vtI4, themes),
      CVariant.of(vtLpstr, 'Slide Titles'),
      CVariant.of(vtI4, slides),
    );
    for (let i = 1; i <= themes; i++) this.TitlesOfParts.push(PartTitle.of(`Theme ${i}`));
    for (let i = 1; i <= slides; i++) this.TitlesOfParts.push(PartTitle.of(`Slide ${i}`));
    this.LinksUpToDate = false;
    this.SharedDoc = false;
    this.HyperlinksChanged = false;
  }

  /** Writes the properties as a main table of their own. */
  override toStream(writer: StreamWriter): void {
    // The inherited toStream writes only a body for an owner to frame; these properties have no
    // owner, so the frame is written here.
    writeMainTable(this, table, writer, c_oMainTables.App);
  }
}
