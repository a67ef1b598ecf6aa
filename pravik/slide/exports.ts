// What the namespace of presentations offers.

export { CNotes } from './model/CNotes.ts';
export { CNotesMaster } from './model/CNotesMaster.ts';
export { CPresentation } from './model/CPresentation.ts';
export { CSld } from './model/CSld.ts';
export { MasterSlide } from './model/MasterSlide.ts';
export { Slide } from './model/Slide.ts';
export { SlideLayout } from './model/SlideLayout.ts';
