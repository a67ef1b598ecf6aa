export { c_oKweSlideTransitionTypes } from '../../common/base/codes/slides.ts';
export { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
export { kwe_slides_api } from './kwe_slides_api.ts';
