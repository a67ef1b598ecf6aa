// What a show needs once it runs.
export { PresenterWindow } from './PresenterWindow.ts';
export { ShowScreen } from './ShowScreen.ts';
