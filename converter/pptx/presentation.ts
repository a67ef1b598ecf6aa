/*
 * Sets out how the attributes and children of a presentation's root element and of its properties
 * are numbered, so that a record can turn XML into binary items and back. Each attribute row gives
 * a number, a name and a codec; each child field ties an element name to an item type. Elements
 * that have no record here are named to keptElements instead. Both directions read the numbers
 * from the same table, so changing one changes what stored data means.
 */
import { PresentationChild as Child, SlideSizeType } from '#pravik/common/base/codes/slides.ts';
import { group, mark, placesOf } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import { coloredElement } from '../drawingml/colors.ts';
import { textListStyle } from '../drawingml/text.ts';
import { emu, percentage } from '../drawingml/units.ts';
import { keptElements } from '../package/source.ts';
import { choice, long, onOff } from '../xml/scalars.ts';

// What a presentation says about itself, and how it is shown.

const width = [0, 'cx', emu] as const;
/**
 * Shared by both sizes, so the type of the slide size has to take 2, the next free number.
 */
const height = [1, 'cy', emu] as const;

export const presentation = new Record(
  [
    [0, 'autoCompressPictures', onOff],
    [1, 'bookmarkIdSeed', long],
    [2, 'compatMode', onOff],
    [3, 'conformance', choice({ strict: 0, transitional: 1 })],
    [4, 'embedTrueTypeFonts', onOff],
    [5, 'firstSlideNum', long],
    [6, 'removePersonalInfoOnSave', onOff],
    [7, 'rtl', onOff],
    [8, 'saveSubsetFonts', onOff],
    [9, 'serverZoom', percentage],
    [10, 'showSpecialPlsOnTitleSld', onOff],
    [11, 'strictFirstAndLastChars', onOff],
  ],
  [
    ...placesOf('p:sldMasterIdLst', 'p:notesMasterIdLst', 'p:handoutMasterIdLst', 'p:sldIdLst'),
    group('p:sldSz', Child.SlideSize, new Record([width, height, [2, 'type', choice(SlideSizeType)]])),
    group('p:notesSz', Child.NotesSize, new Record([width, height])),
    ...placesOf('p:embeddedFontLst', 'p:photoAlbum', 'p:custDataLst', 'p:kinsoku'),
    group('p:defaultTextStyle', Child.DefaultTextStyle, textListStyle),
    keptElements(
      Child.Kept,
      'p:handoutMasterIdLst',
      'p:embeddedFontLst',
      'p:photoAlbum',
      'p:custDataLst',
      'p:kinsoku',
      'p:modifyVerifier',
      'p:extLst',
    ),
  ],
);

/**
 * The child numbers do not follow the order of the fields: p:present comes first with 4, p:browse
 * second with 0. A new child needs a free number, not the next position.
 */
const showProperties = new Record(
  [
    [0, 'loop', onOff],
    [1, 'showAnimation', onOff],
    [2, 'showNarration', onOff],
    [3, 'useTimings', onOff],
  ],
  [
    mark('p:present', 4),
    mark('p:browse', 0),
    group('p:kiosk', 2, new Record([[0, 'restart', long]])),
    mark('p:sldAll', 5),
    group(
      'p:sldRg',
      6,
      new Record([
        [0, 'st', long],
        [1, 'end', long],
      ]),
    ),
    group('p:custShow', 1, new Record([[0, 'id', long]])),
    coloredElement('p:penClr', 3),
  ],
);

/**
 * The first three kept names are also listed for their places, ahead of p:showPr; p:clrMru and
 * p:extLst are in the kept list alone.
 */
export const presentationProperties = new Record(null, [
  ...placesOf('p:htmlPubPr', 'p:webPr', 'p:prnPr'),
  group('p:showPr', 1, showProperties),
  keptElements(2, 'p:htmlPubPr', 'p:webPr', 'p:prnPr', 'p:clrMru', 'p:extLst'),
]);
