import { anything } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';

/** What scripts of workbooks begin with. They add functions for formulas, and have no cells. */
export class SheetsApi extends Wrapper {
  hasFunctions = false;
}
const api = methodFor<SheetsApi>();

const missing = 'Macros have no cells of workbooks here.';
addWrapperMethods(
  'Api',
  SheetsApi,
  'api',
  {
    /** The functions themselves run beside the page, from the text of the script. */
    AddCustomFunction: api([anything()], (own, script) => {
      own.hasFunctions ||= typeof script === 'function';
    }),
  },
  missing,
);

export const makeApi = (): SheetsApi => new SheetsApi();
