// What diagrams add to the namespace KweFormat.

export { SmartArt } from './SmartArt.ts';
