export { evalSupportsCondition } from './evalSupportsCondition.ts';
export { isAllowedDeclaration } from './isAllowedDeclaration.ts';
