import { texts } from './Locale.ts';

/** What the engine writes into documents by itself, told by the English texts. */
export const engineTexts = texts('Common.EngineTexts', {
  Series: 'Series',
  Category: 'Category',
  'Chart Title': 'Chart Title',
  'Axis Title': 'Axis Title',
  Open: 'Open',
  High: 'High',
  Low: 'Low',
  Close: 'Close',
  Linear: 'Linear',
  Exponential: 'Exponential',
  Logarithmic: 'Logarithmic',
  Polynomial: 'Polynomial',
  Power: 'Power',
  'Moving average': 'Moving average',
  Hundreds: 'Hundreds',
  Thousands: 'Thousands',
  Millions: 'Millions',
  Billions: 'Billions',
  Trillions: 'Trillions',
});
