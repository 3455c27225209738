/*
 * Restyles the library's blocks and drop-down menus with one rule set, registered as a side effect
 * of the import. The import must come before the first workspace is injected, because the library
 * writes its collected styles into the page then.
 */
import * as Blockly from 'blockly/core'

Blockly.Css.register(`
/* The ring where a block has clicked into place is no obstacle for the next press. */
.blocklySvg > circle {
  pointer-events: none;
}
.injectionDiv .operators > g > .blocklyText.blocklyText {
  fill: #45420f !important;
}
.operators > g > image {
  filter: brightness(.3);
}
.more > g > .blocklyText,
.more_menu > g > .blocklyText {
  fill: #1d4310 !important;
}
.blocklyDropDownDiv {
  border: 0;
  border-radius: 10px;
  outline: none;
  box-shadow: 0 6px 20px rgba(0, 0, 0, .35);
  scrollbar-color: rgba(255, 255, 255, .6) transparent;
  scrollbar-width: thin;
}
.blocklyDropDownDiv .blocklyMenuItem {
  border-radius: 6px;
  font-size: 14px;
  font-weight: 500;
}
.blocklyDropDownDiv .blocklyMenuItemCheckbox {
  filter: invert(1);
}
`)
