/*
 * Sets the palette's look: the measures of Blockly's flyout buttons, and a style sheet for the
 * category column, the flyout and its labels. It exports nothing and works by being imported,
 * which has to happen before Blockly injects its styles and draws the first button.
 */
import * as Blockly from 'blockly/core'

// The margins count on both sides of a button's text: one 60 wide and 20 high gives a button of 96
// by 34. The radius of 17 is half that height, so the ends are round.
Blockly.FlyoutButton.TEXT_MARGIN_X = 18
Blockly.FlyoutButton.TEXT_MARGIN_Y = 7
Blockly.FlyoutButton.BORDER_RADIUS = 17

const fonts = '"PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif'

// Categories start at 54px and shrink to no less than 45px: ten of them want 540px and can close
// up to 450px before the column scrolls.
Blockly.Css.register(`
.blocklyToolbox {
  width: 70px;
  padding: 6px 0;
  scrollbar-width: none;
}
/* The chosen one is marked; after a key, the page's frame for the focus would be cut off here. */
.blocklyToolbox .blocklyToolboxCategoryContainer {
  outline: none;
}
/* On a low screen the categories move closer together before they scroll. */
.blocklyToolboxCategoryGroup {
  flex-wrap: nowrap;
  height: 100%;
}
.blocklyToolboxCategoryContainer {
  flex: 0 1 54px;
  min-height: 45px;
}
.blocklyToolboxCategory {
  display: flex;
  flex-direction: column;
  justify-content: center;
  box-sizing: border-box;
  height: 100%;
  margin: 0 4px;
  padding: 0 !important;
  border-radius: 10px;
  cursor: pointer;
  transition: background-color .15s;
}
.blocklyToolboxCategory:hover {
  background: rgba(255, 255, 255, .08);
}
.blocklyToolboxCategory.blocklyToolboxSelected {
  background: var(--toolbox-selected);
}
.blocklyToolboxCategoryLabel {
  color: #bdbdbf;
  font: 14px/1.2 ${fonts};
}
.blocklyToolboxCategory:hover .blocklyToolboxCategoryLabel {
  color: var(--toolbox-hover);
}
.blocklyToolboxSelected .blocklyToolboxCategoryLabel {
  color: #fff;
}
.blocklyToolbox .categoryBubble {
  width: 18px;
  height: 18px;
  margin-bottom: 4px;
  border: 2px solid rgba(255, 255, 255, .25);
}
.blocklyToolbox .blocklyTreeSeparator,
.blocklyToolbox .blocklyToolboxSeparator {
  display: none;
}
/* Scrolling moves a finished picture instead of painting the blocks again. */
.blocklyToolboxFlyout .blocklyBlockCanvas {
  will-change: transform;
}
/* Only to the right: painting the whole height of the palette takes long and leaves traces. */
.blocklyToolboxFlyout:has(.blocklyDraggable:hover) {
  overflow: visible;
  clip-path: inset(0 -600px 0 0);
}
.blocklyFlyoutButton {
  fill: #4d4f6b;
  cursor: pointer;
}
.blocklyFlyoutButton:hover {
  fill: #62658a;
}
.blocklyFlyoutButtonShadow {
  fill: none;
}
.blockPaletteHeader .blocklyFlyoutLabelText {
  font: 500 15px ${fonts};
}
.blocklyFlyoutLabelText {
  font: 14px ${fonts};
}
`)
