// What the namespace KweFormat offers to code above it, to pages, plug-ins and scripts.

export { CBaseFormatNoIdObject, CBaseFormatObject, CBaseNoIdObject, CBaseObject } from './base/CBaseObject.ts';
export { fApproxEqual, IsEqualObjects, isRealNumber } from './base/comparison.ts';
