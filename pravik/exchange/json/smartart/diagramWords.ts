import * as codes from '../../../common/base/codes/binary/diagramBinary.ts';
import { ConnectionType } from '../../../common/smartart/model/DataModel.ts';
import { words } from '../base/node.ts';

const { unknownRelationship, ...connections } = ConnectionType;

/** The words that diagrams have for what their model counts, by the names that the standard gives to the lists. */
export const diagramWords = {
  AlgorithmType: words(codes.AlgorithmType),
  AnimLvlStr: words(codes.AnimateLevel),
  AnimOneStr: words(codes.AnimateOne),
  AxisType: words(codes.AxisType),
  BoolOperator: words(codes.ConstraintOperator),
  ChildOrderType: words(codes.ChildOrder),
  ClrAppMethod: words(codes.ColorMethod),
  ConstraintRelationship: words(codes.ConstraintFor),
  ConstraintType: words(codes.ConstraintType),
  // One word is written in its own way here.
  CxnType: words({ ...connections, unknownRelationShip: unknownRelationship }),
  Direction: words(codes.DiagramDirection),
  ElementType: words(codes.ElementType),
  FunctionOperator: words(codes.FunctionOperator),
  FunctionType: words(codes.FunctionType),
  HierBranchStyle: words(codes.HierarchyBranch),
  HueDir: words(codes.HueDirection),
  ParameterId: words(codes.ParameterType),
  PtType: words(codes.PointType),
  ResizeHandlesStr: words(codes.ResizeHandles),
} as const;
