/** The back ends that drawing code can hold. */
export const RendererType = {
  Base: 0,
  Drawer: 1,
  PDF: 2,
  TextDrawer: 3,
  BoundsChecker: 4,
  NativeDrawer: 5,
} as const;
export type RendererType = (typeof RendererType)[keyof typeof RendererType];

/** On which side of its coordinate a grid line lies. */
export const c_oKweLineDrawingRule = { Left: 0, Center: 1, Right: 2, Top: 0, Bottom: 2 } as const;
export type LineDrawingRule = 0 | 1 | 2;

/** What the brackets of `Start_Command` and `End_Command` stand for. */
export const DRAW_COMMAND_NONE = 0;
export const DRAW_COMMAND_CONTENT = 1;
export const DRAW_COMMAND_PARAGRAPH = 2;
export const DRAW_COMMAND_LINE = 3;
export const DRAW_COMMAND_DRAWING = 4;
export const DRAW_COMMAND_SHAPE = 5;
export const DRAW_COMMAND_TABLE = 6;
export const DRAW_COMMAND_TABLE_ROW = 7;
export const DRAW_COMMAND_HIDDEN_ELEM = 8;
export const DRAW_COMMAND_NO_CREATE_GEOM = 9;

/** The reach of the handles of drawings, in pixels. */
export const TRACK_CIRCLE_RADIUS = 5;
/** How far above a drawing the handle stands that turns it, in pixels. */
export const TRACK_DISTANCE_ROTATE = 25;

/** What the pieces of a line of text are, for a renderer that sorts them. */
export const CLineStructure_DrawType_Content = 0;
export const CLineStructure_DrawType_Borders = 1;
export const CLineStructure_DrawType_Backgrounds = 2;
export const CLineStructure_DrawType_Foregrounds = 3;
export const CLineStructure_DrawType_ParagraphBackgrounds = 4;
export const CLineStructure_DrawType_Highlights = 5;
export const CLineStructure_DrawType_Underlines = 6;
export const CLineStructure_DrawType_DUnderlines = 7;
export const CLineStructure_DrawType_Strikeouts = 8;
export const CLineStructure_DrawType_DStrikeouts = 9;

/** In which parts an animation plays a text. */
export const ITERATEDATA_TYPE_ALL = 0;
export const ITERATEDATA_TYPE_WORD = 1;
export const ITERATEDATA_TYPE_LETTER = 2;
