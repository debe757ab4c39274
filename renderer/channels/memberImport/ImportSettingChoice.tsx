/*
 * Renders one imported setting as a list item, leaving the chosen value to `HighlightedQueryText`,
 * which gets it separately from the text.
 */
import { HighlightedQueryText } from '../../foundation/controls/HighlightedQueryText';
import { translator } from '../../foundation/text/translator';

export function ImportSettingChoice({ setting, choice }: { setting: string; choice: string }) {
  // The replacement is a function because `replace` gives sequences such as "$&" in a plain string
  // a special meaning. A setting's name must appear unchanged.
  const text = translator.__('chat_import_setting_choice').replace('{{setting}}', () => setting);
  return (
    <li dir="auto">
      <HighlightedQueryText text={text} value={choice} slot="choice" />
    </li>
  );
}
