// What the interface needs to show and change equations.

export { c_oKweMathInputType } from '../../../common/base/codes/equations.ts';
export { CMathMenuBase } from './CMathMenuBase.ts';
export { CMathMenuSettings } from './CMathMenuSettings.ts';
export * from './elementMenus.ts';
export * from './mathInterface.ts';
