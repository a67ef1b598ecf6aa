/*
 * Maps the settings of a form field between FFData and JSON, both ways through one set of rows.
 * Each row ties a JSON key to a property and to the codec of its value. The help texts, check box,
 * drop-down list and text input are objects of their own, so their rows use nested nodes as
 * codecs. The reader of field characters takes `formField` for their `ffData`.
 */
import { FFCheckBox, FFData, FFDataText, FFDropDown, FFTextInput } from '../../../word/fields/FFData.ts';
import { flag, list, node, number, rowsOf, text } from '../base/node.ts';

// The settings of form fields of older documents.

const box = rowsOf<FFCheckBox>();
const choice = rowsOf<FFDropDown>();
const input = rowsOf<FFTextInput>();
const help = rowsOf<FFDataText>();
const field = rowsOf<FFData>();
/**
 * Serves `helpText` and `statusText` alike, as both are FFDataText objects with a numeric type and
 * a text.
 */
const helpNode = node(() => new FFDataText(), [help('type', 'type', number), help('val', 'val', text)]);

export const formField = node(
  () => new FFData(),
  [
    ...(['name', 'entryMacro', 'exitMacro'] as const).map((name) => field(name, name, text)),
    ...(['label', 'tabIndex'] as const).map((name) => field(name, name, number)),
    ...(['enabled', 'calcOnExit'] as const).map((name) => field(name, name, flag)),
    ...(['helpText', 'statusText'] as const).map((name) => field(name, name, helpNode)),
    field(
      'checkBox',
      'checkBox',
      node(
        () => new FFCheckBox(),
        [
          ...(['checked', 'default', 'sizeAuto'] as const).map((name) => box(name, name, flag)),
          box('size', 'size', number),
        ],
      ),
    ),
    field(
      'ddList',
      'ddList',
      node(
        () => new FFDropDown(),
        [
          ...(['default', 'result'] as const).map((name) => choice(name, name, number)),
          choice('list', 'list', list(text)),
        ],
      ),
    ),
    field(
      'textInput',
      'textInput',
      node(
        () => new FFTextInput(),
        [
          ...(['default', 'format'] as const).map((name) => input(name, name, text)),
          ...(['type', 'maxLength'] as const).map((name) => input(name, name, number)),
        ],
      ),
    ),
  ],
);
