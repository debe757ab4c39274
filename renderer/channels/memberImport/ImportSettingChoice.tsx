import { HighlightedQueryText } from '../../foundation/controls/HighlightedQueryText';
import { translator } from '../../foundation/text/translator';

/** A setting from an imported list, with its value in bold. */
export function ImportSettingChoice({ setting, choice }: { setting: string; choice: string }) {
  const text = translator.__('chat_import_setting_choice').replace('{{setting}}', () => setting);
  return (
    <li dir="auto">
      <HighlightedQueryText text={text} value={choice} slot="choice" />
    </li>
  );
}
