// The commands of the print stream: the renderer that records pages writes them, the converter draws a PDF from them.
// A number once used keeps its meaning for good: append, never renumber.

/** A heading of the PDF's outline: where it leads (page from 0, position in millimetres) and what it says. */
export interface PrintHeading {
  lvl: number;
  page: number;
  x: number;
  y: number;
  desc: string;
}

export interface PrintDocumentInfo {
  title?: string;
  creator?: string;
  subject?: string;
  keywords?: string;
}

/** A stop of a gradient: its place along the way (0 to 1) and the colour there, channels of 0 to 255. */
export interface PrintGradientStop {
  position: number;
  r: number;
  g: number;
  b: number;
  a: number;
}

/** What readers of the PDF can fill in. Fields of one name and kind hold one value. */
export interface PrintField {
  kind: 'text' | 'choice' | 'box' | 'radio';
  name: string;
  /** The text that it holds; what a radio button stands for. */
  value: string;
  /** What it asks for. */
  tip?: string | undefined;
  isRequired?: boolean;
  fontSize: number;
  color: readonly [r: number, g: number, b: number];
  /** Where its text stands: 0 for the left, 1 for the middle, 2 for the right. */
  place?: 0 | 1 | 2;
  isMultiLine?: boolean;
  /** Each letter stands in a cell of its own. */
  isComb?: boolean;
  maxLength?: number;
  /** What can be chosen; with `isOpen`, people may write other texts, too. */
  options?: readonly string[];
  isOpen?: boolean;
  isOn?: boolean;
  /** The sign that a box has when it is pressed. */
  otherSign?: number;
}

/** What an operand of each form carries. */
export interface OperandTypes {
  byte: number;
  /** A signed 32-bit number. */
  int32: number;
  real: number;
  string: string;
  string2: string;
  /** One character: a 16-bit count of UTF-16 units, then the units. */
  codePoint: number;
  /** Several characters: their number as a byte, then each in 32 bits. */
  codePoints: readonly number[];
  /** A byte, 0 for a solid line or 5 for a pattern, which follows as a count and reals. */
  dash: readonly number[] | null;
  /** A count, then for each stop a real and four bytes. */
  stops: readonly PrintGradientStop[];
  /** A 32-bit count, then bytes. */
  bytes: Uint8Array;
  /** Flags for the texts that are there, then these texts. */
  documentInfo: PrintDocumentInfo;
  /** The block's length in bytes, the number of headings, then each heading. */
  headings: readonly PrintHeading[];
  /** A record, as JSON. */
  field: PrintField;
}

export type OperandForm = keyof OperandTypes;

const command = <const Forms extends readonly OperandForm[]>(code: number, ...operands: Forms) => ({ code, operands });

/** Every command: its byte and the forms of its operands. Lengths are millimetres, colours red + green·256 + blue·65536. */
export const printCommands = {
  // Document and pages
  ctPageStart: command(1),
  ctPageWidth: command(2, 'real'),
  ctPageHeight: command(3, 'real'),
  ctDocInfo: command(4, 'documentInfo'),
  ctHeadings: command(5, 'headings'),
  /** A link out of the document: its rectangle, address and tooltip. */
  ctHyperlink: command(6, 'real', 'real', 'real', 'real', 'string', 'string'),
  /** A link within the document: its rectangle, then page (from 0), x and y of where it leads. */
  ctPageLink: command(7, 'real', 'real', 'real', 'real', 'int32', 'real', 'real'),
  /** A bracketed command begins; its type is that of the `ctEndCommand` that ends it. */
  ctBeginCommand: command(8, 'int32'),
  ctEndCommand: command(9, 'int32'),
  /** What is drawn up to the end has words for people who cannot see it. */
  ctDescription: command(10, 'string2'),
  ctDescriptionEnd: command(11),
  /** A field, with its rectangle. */
  ctField: command(12, 'field', 'real', 'real', 'real', 'real'),
  /** What is drawn up to the end shows what a field holds: its number counts the fields of the stream from 0. */
  ctFieldContent: command(13, 'int32'),
  ctFieldContentEnd: command(14),

  // Pen
  ctPenColor: command(20, 'int32'),
  ctPenAlpha: command(21, 'byte'),
  ctPenSize: command(22, 'real'),
  ctPenDashStyle: command(23, 'dash'),
  /** One of `LineJoinType`. */
  ctPenLineJoin: command(24, 'byte'),
  /** One of `c_oKweLineCap`. */
  ctPenLineCap: command(25, 'byte'),

  // Brush
  /** One of `MetaBrushType`. */
  ctBrushType: command(40, 'int32'),
  ctBrushColor1: command(41, 'int32'),
  ctBrushAlpha1: command(42, 'byte'),
  ctBrushColor2: command(43, 'int32'),
  ctBrushAlpha2: command(44, 'byte'),
  ctBrushTexturePath: command(45, 'string2'),
  /** One of `MetaTextureMode`. */
  ctBrushTextureMode: command(46, 'byte'),
  /** The rectangle that a stretched texture fills and that a tiled one starts from, until `ctBrushBoundsEnd`. */
  ctBrushBounds: command(47, 'real', 'real', 'real', 'real'),
  ctBrushBoundsEnd: command(48),
  /** The rectangle of one tile of the texture that was set last. */
  ctBrushTile: command(49, 'real', 'real', 'real', 'real'),
  /** A linear gradient from (x0, y0) to (x1, y1). */
  ctBrushLinearGradient: command(50, 'stops', 'real', 'real', 'real', 'real'),
  /** A gradient between two circles: x0, y0, r0, x1, y1, r1. */
  ctBrushRadialGradient: command(51, 'stops', 'real', 'real', 'real', 'real', 'real', 'real'),
  /** A hatch: a square of bytes, 0 for the first brush colour, any other value for the second. */
  ctBrushHatch: command(52, 'bytes'),

  // State
  ctSetTransform: command(60, 'real', 'real', 'real', 'real', 'real', 'real'),
  /** The alpha (0 to 1) of all that is drawn, and that of text beside it. */
  ctGlobalAlpha: command(61, 'real'),
  ctTextAlpha: command(62, 'real'),
  /** The path that follows, up to the end, is added to the clip. */
  ctClipStart: command(63),
  ctClipEnd: command(64),
  /** All clips of the page are lifted. */
  ctClipReset: command(65),
  /** The current path is added to the clip. */
  ctClipPath: command(66),
  /** The clips in force are kept, and put back. */
  ctClipSave: command(67),
  ctClipRestore: command(68),

  // Paths
  ctPathCommandStart: command(80),
  ctPathCommandMoveTo: command(81, 'real', 'real'),
  ctPathCommandLineTo: command(82, 'real', 'real'),
  ctPathCommandCurveTo: command(83, 'real', 'real', 'real', 'real', 'real', 'real'),
  ctPathCommandClose: command(84),
  ctPathCommandEnd: command(85),
  ctStrokePath: command(86),
  ctFillPath: command(87),
  /** A rectangle filled at once: x, y, w, h. */
  ctFillRect: command(88, 'real', 'real', 'real', 'real'),

  // Images
  ctDrawImageFromFile: command(100, 'string2', 'real', 'real', 'real', 'real'),
  /** What is seen of the next image: left, top, right and bottom, as parts of the whole. The rest stays out of the PDF. */
  ctImagePart: command(105, 'real', 'real', 'real', 'real'),
  /** The alpha (0 to 255) of the images that follow. */
  ctImageAlpha: command(101, 'byte'),
  /**
   * A picture made of pixels: its size, the colour of all of them or -1, their colours where they have several, and their
   * alphas. They are rows that PNG files hold, packed.
   */
  ctPixels: command(102, 'int32', 'int32', 'int32', 'bytes', 'bytes'),
  /** The same with plain rows. */
  ctPlainPixels: command(104, 'int32', 'int32', 'int32', 'bytes', 'bytes'),
  /** Draws such a picture: its number counts those of the stream from 0. */
  ctDrawPixels: command(103, 'int32', 'real', 'real', 'real', 'real'),

  // Text
  ctFontName: command(120, 'string'),
  ctFontSize: command(121, 'real'),
  ctFontStyle: command(122, 'int32'),
  ctDrawText: command(123, 'codePoint', 'real', 'real'),
  /** A glyph by its number in the font, with the characters that it stands for. */
  ctDrawGlyph: command(124, 'int32', 'codePoints', 'real', 'real'),
  /** A whole text from its start, each character after the one before it. */
  ctDrawString: command(125, 'string', 'real', 'real'),
  /** How wide and how high the glyphs of all fonts are drawn from now on, 1 as they have them. */
  ctFontStretch: command(126, 'real', 'real'),
  /** How much further apart than their widths ask the letters of words stand from now on. */
  ctLetterSpacing: command(127, 'real'),
} as const;

export type PrintCommand = keyof typeof printCommands;

const codes = Object.fromEntries(Object.entries(printCommands).map(([name, { code }]) => [name, code])) as {
  readonly [Name in PrintCommand]: (typeof printCommands)[Name]['code'];
};
export const CommandType = {
  ...codes,
  /** What is blacked out on a page of a PDF file. It stands among the changes of such a file, never on recorded pages. */
  ctRedact: 140,
} as const;

type TypesOf<Forms extends readonly OperandForm[]> = {
  -readonly [Index in keyof Forms]: OperandTypes[Forms[Index]];
};
export type OperandsOf<Name extends PrintCommand> = TypesOf<(typeof printCommands)[Name]['operands']>;

/** The bracketed command whose path is gathered apart and goes into the stream when it ends. */
export const bracket_VectorPath = 32;

export const MetaBrushType = { Solid: 1000, Gradient: 2000, Texture: 3008, Hatch: 4000 } as const;
export type MetaBrushType = (typeof MetaBrushType)[keyof typeof MetaBrushType];

/** How a texture fills: stretched over its bounds or tiled, every other tile mirrored in the direction named. */
export const MetaTextureMode = { Stretch: 0, Tile: 1, TileFlipX: 2, TileFlipY: 3, TileFlipXY: 4 } as const;
export type MetaTextureMode = (typeof MetaTextureMode)[keyof typeof MetaTextureMode];
