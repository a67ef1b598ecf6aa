import { align_Center, align_Distributed, align_Justify, align_Left, align_Right } from '../textFormatting.ts';
import { numbered } from './numbered.ts';

// The records of drawings, themes and texts in drawings, as presentations and all other binaries hold them: the numbers
// of attributes and child records, by record, where their order is not told by the record itself.

/** Frames of drawings are stored in units of which a millimetre has so many. */
export const c_dScalePPTXSizes = 36_000;

/** A colour: its kind (`c_oKweColor`), then what the kind needs. Children of type 0 are modifiers, in their order. */
export const ColorAttribute = numbered('Kind', 'Rgb', 'Name', 'Slot');

/** A fill holds one child, whose type is the fill's kind (`c_oKweFill`). */
export const BlipFillAttribute = numbered('Dpi', 'RotateWithShape');
export const BlipFillChild = numbered('Blip', 'SourceRect', 'Tile', 'Stretch');
export const TileAttribute = numbered('OffsetX', 'OffsetY', 'ScaleX', 'ScaleY', 'Flip', 'Align');
export const GradientAttribute = numbered('Flip', 'RotateWithShape');
export const GradientChild = numbered('Stops', 'Linear', 'Path', 'TileRect');
export const PatternChild = numbered('Foreground', 'Background');
export const BlipChild = { Effects: 2, Image: 3 } as const;

export const GraphicObjectType = {
  Shape: 1,
  Picture: 2,
  Connector: 3,
  Group: 4,
  GraphicFrame: 5,
  Ole: 6,
  Video: 7,
  Audio: 8,
  LockedCanvas: 9,
  AlternateContent: 153,
} as const;

/** The shape of a text document holds its text as the content of a document, with the properties of the text's box. */
export const ShapeChild = {
  NonVisual: 0,
  Properties: 1,
  Style: 2,
  TextBody: 3,
  DocumentText: 4,
  DocumentBodyPr: 5,
  TextFrame: 6,
  SignatureLine: 7,
  ModelId: 8,
  TextLock: 9,
  Macro: 161,
  /** On sheets: the cell whose text the shape shows, in the form of `Macro`. */
  TextLink: 162,
  /** In texts: the size with which a box was drawn that grows with its text. */
  DrawnSize: 163,
  /** In texts: the boxes that one text runs through have the same number, and a place each behind the first. */
  LinkedText: 164,
} as const;

export const GraphicFrameChild = {
  NonVisual: 0,
  Frame: 1,
  Table: 2,
  Chart: 3,
  Slicer: 5,
  SlicerExtension: 6,
  ChartEx: 7,
  SmartArt: 8,
  TimeSlicer: 9,
  /** What nobody can show, as it is in files. */
  Kept: 20,
  Macro: 161,
} as const;

/** An embedded object is a picture with these children besides. */
export const OleObjectChild = {
  Info: 4,
  /** The element that files have for the object, with all that no record tells. */
  Source: 20,
} as const;
export const OleInfoAttribute = {
  ApplicationId: 0,
  Data: 1,
  PixWidth: 2,
  PixHeight: 3,
  DrawAspect: 4,
  Reserved: 5,
  ObjectFile: 7,
} as const;
export const OleInfoChild = {
  /** A byte of `c_oKweOleObjectTypes`. */
  Type: 1,
  Bytes: 2,
  /** The content type of the object's part and the kind of relationship that leads to it, with a blank between them. */
  Part: 3,
  /** The equation that an old object shows, as in the text of shapes. */
  Equation: 4,
} as const;
/** What an embedded object is: only the first two can be told by their bytes. */
export const c_oKweOleObjectTypes = numbered('document', 'spreadsheet', 'other');
export const EOLEDrawAspect = numbered('oledrawaspectContent', 'oledrawaspectIcon');
/** The size in pixels of an object is stored as twips. */
export const twipsPerPixel = 15;

export const GeometryType = { Preset: 1, Custom: 2 } as const;
export const PathCommandType = { MoveTo: 1, LineTo: 2, Close: 3, CubicBezier: 4, ArcTo: 5, QuadBezier: 6 } as const;
/** A path: attributes, then its commands as children. */
export const PathAttribute = numbered('ExtrusionOk', 'Fill', 'Stroke', 'W', 'H');

export const PARRUN_TYPE_NONE = 0;
export const PARRUN_TYPE_RUN = 1;
export const PARRUN_TYPE_FLD = 2;
export const PARRUN_TYPE_BR = 3;
export const PARRUN_TYPE_MATH = 4;

// The text of a shape: numbers of its body properties.

export const nVertTTeaVert = 0;
export const nVertTThorz = 1;
export const nVertTTmongolianVert = 2;
export const nVertTTvert = 3;
export const nVertTTvert270 = 4;
export const nVertTTwordArtVert = 5;
export const nVertTTwordArtVertRtl = 6;

export const nVOTClip = 0;
export const nVOTEllipsis = 1;
export const nVOTOverflow = 2;
export const nHOTClip = 0;
export const nHOTOverflow = 1;
export const nTWTNone = 0;
export const nTWTSquare = 1;

export const VERTICAL_ANCHOR_TYPE_BOTTOM = 0;
export const VERTICAL_ANCHOR_TYPE_CENTER = 1;
export const VERTICAL_ANCHOR_TYPE_DISTRIBUTED = 2;
export const VERTICAL_ANCHOR_TYPE_JUSTIFIED = 3;
export const VERTICAL_ANCHOR_TYPE_TOP = 4;

export const text_fit_No = 0;
export const text_fit_Auto = 1;
export const text_fit_NormAuto = 2;

// The locks of drawings: attributes of the lock record of each kind, by place.

export const shapeLocks = [
  'txBox',
  'noAdjustHandles',
  'noChangeArrowheads',
  'noChangeAspect',
  'noChangeShapeType',
  'noEditPoints',
  'noGrp',
  'noMove',
  'noResize',
  'noRot',
  'noSelect',
  'noTextEdit',
] as const;
export const pictureLocks = [
  '',
  'noAdjustHandles',
  'noChangeArrowheads',
  'noChangeAspect',
  'noChangeShapeType',
  'noCrop',
  'noEditPoints',
  'noGrp',
  'noMove',
  'noResize',
  'noRot',
  'noSelect',
] as const;
export const groupLocks = ['noChangeAspect', 'noGrp', 'noMove', 'noResize', 'noRot', 'noSelect', 'noUngrp'] as const;
export const graphicFrameLocks = ['noChangeAspect', 'noDrilldown', 'noGrp', 'noMove', 'noResize', 'noSelect'] as const;
/** A connector's locks are those of a shape; then come the shapes that it joins, and the sites where. */
export const ConnectorAttribute = { StartId: 12, StartSite: 13, EndId: 14, EndSite: 15 } as const;

/** A theme's elements: its schemes, and what diagrams add. */
export const ThemeElementsChild = numbered('Colors', 'Fonts', 'Formats', 'Extension');

// The text of shapes. A paragraph holds its properties, those of its end, and an array of runs, each a record of its
// `PARRUN_TYPE`. Sizes and distances are those of files: hundredths of a point, and EMU.

export const ParagraphChild = { Properties: 0, EndProperties: 1, Runs: 2 } as const;

export const RunAttribute = numbered(
  'AltLang',
  'Bold',
  'Baseline',
  'Cap',
  'Italic',
  'Kern',
  'Lang',
  'NoProof',
  'Spacing',
  'Strike',
  'Size',
  'Underline',
  'Kumimoji',
  'NormalizeH',
);
export const RunChild = numbered(
  'Line',
  'Fill',
  'Effects',
  'Highlight',
  'Latin',
  'EastAsian',
  'Complex',
  'Symbol',
  'HlinkClick',
  'HlinkHover',
  'UnderlineLine',
  'UnderlineFill',
  'Rtl',
  // The underline looks like the text: records without content.
  'UnderlineLineOfText',
  'UnderlineFillOfText',
);
export const TextCapitals = numbered('none', 'small', 'all');
export const TextStrike = numbered('noStrike', 'sngStrike', 'dblStrike');
export const TextUnderline = numbered(
  'none',
  'words',
  'sng',
  'dbl',
  'heavy',
  'dotted',
  'dottedHeavy',
  'dash',
  'dashHeavy',
  'dashLong',
  'dashLongHeavy',
  'dotDash',
  'dotDashHeavy',
  'dotDotDash',
  'dotDotDashHeavy',
  'wavy',
  'wavyHeavy',
  'wavyDbl',
);

export const TextParagraphAttribute = numbered(
  'Align',
  'DefaultTab',
  'EastAsianLineBreak',
  'FontAlign',
  'HangingPunctuation',
  'Indent',
  'LatinLineBreak',
  'Level',
  'MarginLeft',
  'MarginRight',
  'Rtl',
);
/** A spacing is a record of its kind (`SpacingKind`), a part of a bullet one of its `BULLET_TYPE_`. */
export const TextParagraphChild = numbered(
  'LineSpacing',
  'SpaceAfter',
  'SpaceBefore',
  'BulletColor',
  'BulletSize',
  'BulletTypeface',
  'Bullet',
  'Tabs',
  'DefaultRun',
);
export const SpacingKind = { percent: 1, points: 2 } as const;
/** The alignments of text documents, and two that are the same as one of these to most scripts. */
export const TextAlign = {
  l: align_Left,
  ctr: align_Center,
  r: align_Right,
  just: align_Justify,
  dist: align_Distributed,
  justLow: 10,
  thaiDist: 11,
} as const;
export const TextFontAlign = numbered('auto', 't', 'ctr', 'base', 'b');
export const TextTab = numbered('l', 'ctr', 'r', 'dec');

/** What a placeholder of a slide is like. */
export const PlaceholderOrient = numbered('horz', 'vert');
export const PlaceholderSize = numbered('full', 'half', 'quarter');

// How a drawing stands in space. Angles are 60,000ths of a degree.

export const Scene3dChild = numbered('Camera', 'LightRig', 'Backdrop');
export const CameraAttribute = numbered('Preset', 'FieldOfView', 'Zoom');
export const LightRigAttribute = numbered('Rig', 'Direction');
/** Of a camera and of a light: the child of type 0. */
export const Rotation3dAttribute = numbered('Latitude', 'Longitude', 'Revolution');
export const Shape3dAttribute = numbered('Z', 'ExtrusionHeight', 'ContourWidth', 'Material');
export const Shape3dChild = numbered('BevelTop', 'BevelBottom', 'ExtrusionColor', 'ContourColor');
export const BevelAttribute = numbered('Width', 'Height', 'Preset');
/** The plane behind a scene: a point on it, the direction that it faces, and its upward direction. */
export const BackdropAttribute = numbered(
  'AnchorX',
  'AnchorY',
  'AnchorZ',
  'NormDx',
  'NormDy',
  'NormDz',
  'UpDx',
  'UpDy',
  'UpDz',
);

export const PresetCameraType = numbered(
  'legacyObliqueTopLeft',
  'legacyObliqueTop',
  'legacyObliqueTopRight',
  'legacyObliqueLeft',
  'legacyObliqueFront',
  'legacyObliqueRight',
  'legacyObliqueBottomLeft',
  'legacyObliqueBottom',
  'legacyObliqueBottomRight',
  'legacyPerspectiveTopLeft',
  'legacyPerspectiveTop',
  'legacyPerspectiveTopRight',
  'legacyPerspectiveLeft',
  'legacyPerspectiveFront',
  'legacyPerspectiveRight',
  'legacyPerspectiveBottomLeft',
  'legacyPerspectiveBottom',
  'legacyPerspectiveBottomRight',
  'orthographicFront',
  'isometricTopUp',
  'isometricTopDown',
  'isometricBottomUp',
  'isometricBottomDown',
  'isometricLeftUp',
  'isometricLeftDown',
  'isometricRightUp',
  'isometricRightDown',
  'isometricOffAxis1Left',
  'isometricOffAxis1Right',
  'isometricOffAxis1Top',
  'isometricOffAxis2Left',
  'isometricOffAxis2Right',
  'isometricOffAxis2Top',
  'isometricOffAxis3Left',
  'isometricOffAxis3Right',
  'isometricOffAxis3Bottom',
  'isometricOffAxis4Left',
  'isometricOffAxis4Right',
  'isometricOffAxis4Bottom',
  'obliqueTopLeft',
  'obliqueTop',
  'obliqueTopRight',
  'obliqueLeft',
  'obliqueRight',
  'obliqueBottomLeft',
  'obliqueBottom',
  'obliqueBottomRight',
  'perspectiveFront',
  'perspectiveLeft',
  'perspectiveRight',
  'perspectiveAbove',
  'perspectiveBelow',
  'perspectiveAboveLeftFacing',
  'perspectiveAboveRightFacing',
  'perspectiveContrastingLeftFacing',
  'perspectiveContrastingRightFacing',
  'perspectiveHeroicLeftFacing',
  'perspectiveHeroicRightFacing',
  'perspectiveHeroicExtremeLeftFacing',
  'perspectiveHeroicExtremeRightFacing',
  'perspectiveRelaxed',
  'perspectiveRelaxedModerately',
);
export const LightRigType = numbered(
  'legacyFlat1',
  'legacyFlat2',
  'legacyFlat3',
  'legacyFlat4',
  'legacyNormal1',
  'legacyNormal2',
  'legacyNormal3',
  'legacyNormal4',
  'legacyHarsh1',
  'legacyHarsh2',
  'legacyHarsh3',
  'legacyHarsh4',
  'threePt',
  'balanced',
  'soft',
  'harsh',
  'flood',
  'contrasting',
  'morning',
  'sunrise',
  'sunset',
  'chilly',
  'freezing',
  'flat',
  'twoPt',
  'glow',
  'brightRoom',
);
export const LightRigDirection = numbered('tl', 't', 'tr', 'l', 'r', 'bl', 'b', 'br');
export const PresetMaterialType = numbered(
  'legacyMatte',
  'legacyPlastic',
  'legacyMetal',
  'legacyWireframe',
  'matte',
  'plastic',
  'metal',
  'warmMatte',
  'translucentPowder',
  'powder',
  'dkEdge',
  'softEdge',
  'clear',
  'flat',
  'softmetal',
);
export const BevelPresetType = numbered(
  'relaxedInset',
  'circle',
  'slope',
  'cross',
  'angle',
  'softRound',
  'convex',
  'coolSlant',
  'divot',
  'riblet',
  'hardEdge',
  'artDeco',
);
