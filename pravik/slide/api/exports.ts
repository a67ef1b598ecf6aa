export { kwe_slides_api } from './kwe_slides_api.ts';
