/*
 * Gives the records, attributes and words of a diagram their numbers, one list for each place
 * where they occur. A number comes from a name's position in its list, counted from 0, so
 * inserting or moving a name shifts those behind it and changes how stored binaries read. The same
 * number or word means something else in another list, so a value must be looked up in the list of
 * its own field. Lists of children and elements tell which record follows, lists of attributes
 * which field of it, and the later lists hold the values that such fields take.
 */
import { numbered } from './numbered.ts';

// The records of a SmartArt diagram: its data, and the three definitions by which the data become shapes.

/** The records of a diagram, which a graphic frame holds. The drawing is a group within a record. */
export const SmartArtChild = numbered('Drawing', 'Data', 'Colors', 'Layout', 'Style');

/**
 * Points are the nodes of the data and Connections the links between them, which name points by id
 * rather than by position.
 */
export const DataModelChild = numbered('Points', 'Connections', 'Whole', 'Background', 'Pictures');
/**
 * A connection finds its ends by `ModelId`, so changing an id means changing the connections that
 * name it. `ConnectionId` leads the other way, from a transition point to its connection.
 */
export const PointAttribute = numbered('ModelId', 'Type', 'ConnectionId');
export const PointChild = numbered('Properties', 'Shape', 'Text');
/**
 * `srcId` and `destId` name the two points joined, and `srcOrd` and `destOrd` give the link's
 * place among the others at each end. `parTransId` and `sibTransId` name the points that stand for
 * the transitions.
 */
export const ConnectionAttribute = numbered(
  'modelId',
  'type',
  'destId',
  'destOrd',
  'srcId',
  'srcOrd',
  'parTransId',
  'sibTransId',
  'presId',
);
/** How a point is shown. */
export const PresentationAttribute = numbered(
  'coherent3DOff',
  'csCatId',
  'csTypeId',
  'custAng',
  'custFlipHor',
  'custFlipVert',
  'custLinFactNeighborX',
  'custLinFactNeighborY',
  'custLinFactX',
  'custLinFactY',
  'custRadScaleInc',
  'custRadScaleRad',
  'custScaleX',
  'custScaleY',
  'custSzX',
  'custSzY',
  'custT',
  'loCatId',
  'loTypeId',
  'phldr',
  'phldrT',
  'presAssocID',
  'presName',
  'presStyleCnt',
  'presStyleIdx',
  'presStyleLbl',
  'qsCatId',
  'qsTypeId',
);
export const PresentationChild = numbered('Variables', 'Style');
/** Each holds its value alone. */
export const VariableType = numbered(
  'animLvl',
  'animOne',
  'bulletEnabled',
  'chMax',
  'chPref',
  'dir',
  'hierBranch',
  'orgChart',
  'resizeHandles',
);

/** Of all three definitions: attributes, and their first children. */
export const DefinitionAttribute = numbered('MinVersion', 'UniqueId', 'DefaultStyle');
/**
 * These take 0 to 2, and the children that each definition adds begin at 3. A fourth name here
 * would get 3 and clash with `Label`, `Scene` and `SampleData`.
 */
export const DefinitionChild = numbered('Title', 'Description', 'Categories');
export const TitleAttribute = numbered('Language', 'Text');
export const CategoryAttribute = numbered('Type', 'Priority');

export const ColorsChild = { Label: 3 } as const;
export const ColorLabelChild = numbered('Effect', 'Fill', 'Line', 'TextEffect', 'TextFill', 'TextLine');
/**
 * Belongs to the colour lists of a label: `Method` takes a number of `ColorMethod`, `HueDirection`
 * one of the list of that name.
 */
export const ColorListAttribute = numbered('Method', 'HueDirection');

/**
 * `Scene` is 3 here, for the whole definition, but 0 in `StyleLabelChild`, for a single label.
 */
export const StyleChild = { Scene: 3, Label: 4 } as const;
export const StyleLabelChild = numbered('Scene', 'Shape3d', 'Style', 'Text');

/**
 * Continues behind `DefinitionChild` at 3, and stays clear of the numbers of `LayoutElement`,
 * which start at 177.
 */
export const LayoutChild = { SampleData: 3, StyleData: 4, ColorData: 5 } as const;
/** The parts of a layout node, an iteration and the branch of a choice. */
export const LayoutElement = {
  Alg: 177,
  Choose: 178,
  ConstrLst: 179,
  ForEach: 180,
  LayoutNode: 181,
  PresOf: 182,
  RuleLst: 183,
  SShape: 184,
  VarLst: 185,
} as const;
export const LayoutNodeAttribute = numbered('name', 'styleLbl', 'chOrder', 'moveWith');
/**
 * The condition of an `If` is spelled with `func`, `arg`, `op` and `val` of `IteratorAttribute`,
 * next to the fields that select the data.
 */
export const ChooseChild = numbered('If', 'Else');
/** Which data an iteration takes. Those from the second to the seventh stand there once for each step. */
export const IteratorAttribute = numbered(
  'name',
  'st',
  'step',
  'hideLastTrans',
  'cnt',
  'axis',
  'ptType',
  'ref',
  'op',
  'func',
  'val',
  'arg',
);
export const AlgorithmAttribute = numbered('Type', 'Revision');
export const ParameterAttribute = numbered('Type', 'Value');
export const LayoutShapeAttribute = numbered('blip', 'blipPhldr', 'hideGeom', 'lkTxEntry', 'rot', 'zOrderOff', 'type');
export const AdjustAttribute = numbered('Index', 'Value');
/**
 * `for`, `forName` and `ptType` select what is constrained, and the fields with `ref` what it is
 * measured against. With `type` and `refType` both `w` and `fact` 0.5, the width becomes half of
 * the referenced one.
 */
export const ConstraintAttribute = numbered(
  'fact',
  'for',
  'forName',
  'op',
  'ptType',
  'refFor',
  'refForName',
  'refPtType',
  'refType',
  'type',
  'val',
);
/**
 * Not interchangeable with `ConstraintAttribute`: without `op` and the `ref` fields, `type` is 4
 * here and 9 there, and `val` 5 against 10.
 */
export const RuleAttribute = numbered('fact', 'for', 'forName', 'ptType', 'type', 'val', 'max');

// The words of files as their numbers.

export const PointType = numbered('node', 'asst', 'doc', 'pres', 'parTrans', 'sibTrans');
export const ColorMethod = numbered('span', 'cycle', 'repeat');
export const HueDirection = numbered('cw', 'ccw');
export const ChildOrder = numbered('b', 't');
export const AlgorithmType = numbered(
  'composite',
  'conn',
  'cycle',
  'hierChild',
  'hierRoot',
  'pyra',
  'lin',
  'sp',
  'tx',
  'snake',
);
/**
 * One list serves the parameters of the different algorithms, so the kind of `Value` in
 * `ParameterAttribute` depends on the `Type` beside it.
 */
export const ParameterType = numbered(
  'horzAlign',
  'vertAlign',
  'chDir',
  'chAlign',
  'secChAlign',
  'linDir',
  'secLinDir',
  'stElem',
  'bendPt',
  'connRout',
  'begSty',
  'endSty',
  'dim',
  'rotPath',
  'ctrShpMap',
  'nodeHorzAlign',
  'nodeVertAlign',
  'fallback',
  'txDir',
  'pyraAcctPos',
  'pyraAcctTxMar',
  'txBlDir',
  'txAnchorHorz',
  'txAnchorVert',
  'txAnchorHorzCh',
  'txAnchorVertCh',
  'parTxLTRAlign',
  'parTxRTLAlign',
  'shpTxLTRAlignCh',
  'shpTxRTLAlignCh',
  'autoTxRot',
  'grDir',
  'flowDir',
  'contDir',
  'bkpt',
  'off',
  'hierAlign',
  'bkPtFixedVal',
  'stBulletLvl',
  'stAng',
  'spanAng',
  'ar',
  'lnSpPar',
  'lnSpAfParP',
  'lnSpCh',
  'lnSpAfChP',
  'rtShortDist',
  'alignTx',
  'pyraLvlNode',
  'pyraAcctBkgdNode',
  'pyraAcctTxNode',
  'srcNode',
  'dstNode',
  'begPts',
  'endPts',
);
export const AxisType = numbered(
  'self',
  'ch',
  'des',
  'desOrSelf',
  'par',
  'ancst',
  'ancstOrSelf',
  'followSib',
  'precedSib',
  'follow',
  'preced',
  'root',
  'none',
);
/**
 * Filters points by kind, but numbers them differently from `PointType`: `node` is 2 here and 0
 * there, `doc` 1 against 2.
 */
export const ElementType = numbered(
  'all',
  'doc',
  'node',
  'norm',
  'nonNorm',
  'asst',
  'nonAsst',
  'parTrans',
  'pres',
  'sibTrans',
);
export const FunctionType = numbered('cnt', 'pos', 'revPos', 'posEven', 'posOdd', 'var', 'depth', 'maxDepth');
export const FunctionOperator = numbered('equ', 'neq', 'gt', 'lt', 'gte', 'lte');
export const ConstraintFor = numbered('self', 'ch', 'des');
/**
 * `none` comes first, so `equ` is 1 here but 0 in `FunctionOperator`, and `gte` 2 against 4.
 */
export const ConstraintOperator = numbered('none', 'equ', 'gte', 'lte');
/**
 * Serves both `type` and `refType` of a constraint; `none`, number 0, fits one that refers to no
 * other measure.
 */
export const ConstraintType = numbered(
  'none',
  'alignOff',
  'begMarg',
  'bendDist',
  'begPad',
  'b',
  'bMarg',
  'bOff',
  'ctrX',
  'ctrXOff',
  'ctrY',
  'ctrYOff',
  'connDist',
  'diam',
  'endMarg',
  'endPad',
  'h',
  'hArH',
  'hOff',
  'l',
  'lMarg',
  'lOff',
  'r',
  'rMarg',
  'rOff',
  'primFontSz',
  'pyraAcctRatio',
  'secFontSz',
  'sibSp',
  'secSibSp',
  'sp',
  'stemThick',
  't',
  'tMarg',
  'tOff',
  'userA',
  'userB',
  'userC',
  'userD',
  'userE',
  'userF',
  'userG',
  'userH',
  'userI',
  'userJ',
  'userK',
  'userL',
  'userM',
  'userN',
  'userO',
  'userP',
  'userQ',
  'userR',
  'userS',
  'userT',
  'userU',
  'userV',
  'userW',
  'userX',
  'userY',
  'userZ',
  'w',
  'wArH',
  'wOff',
);
/**
 * Values of the variable `dir`. The four lists below likewise serve `hierBranch`, `animOne`,
 * `animLvl` and `resizeHandles` of `VariableType`.
 */
export const DiagramDirection = numbered('norm', 'rev');
export const HierarchyBranch = numbered('l', 'r', 'hang', 'std', 'init');
export const AnimateOne = numbered('none', 'one', 'branch');
export const AnimateLevel = numbered('none', 'lvl', 'ctr');
export const ResizeHandles = numbered('exact', 'rel');
