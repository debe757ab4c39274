/*
 * Describes the message box page: the data it gets, the answer it gives, its style, its markup and
 * the script that joins them. The host calls `draw` with the view; it fills the markup, wires up
 * the buttons and keys, and returns the size for the window. The answer goes back through the host
 * function `finish`, after a click or Escape. The text must be in place before the box is
 * measured.
 */
import { dialogStyle } from '../pages/dialogStyle';
import type { PageLink } from '../pages/startPageLink';

export interface MessageBoxView {
  kind: 'none' | 'info' | 'error' | 'question' | 'warning';
  /** Data URL of an image that replaces the usual icon for `kind`. Empty for the usual icon. */
  icon: string;
  message: string;
  detail: string;
  buttons: string[];
  defaultId: number;
  /**
   * The response for Escape, and also for a dialog that closes without an answer. It is passed on
   * as given, so it doesn't have to be an index of `buttons`.
   */
  cancelId: number;
  checkboxLabel: string;
  checkboxChecked: boolean;
}

export interface MessageBoxAnswer {
  response: number;
  checkboxChecked: boolean;
}

export const messageBoxStyle = `${dialogStyle}
#box { display: grid; grid-template-columns: auto minmax(0, 1fr); gap: 0 16px; width: 100%; height: 100%; padding: 22px 22px 18px; grid-template-rows: minmax(0, 1fr) auto; }
#box.measured { width: max-content; min-width: 380px; max-width: 540px; height: auto; }
#sign { width: 36px; height: 36px; }
#sign:empty { display: none; }
#sign svg, #sign img { width: 36px; height: 36px; object-fit: contain; fill: none; stroke: currentColor; stroke-width: 2; stroke-linecap: round; stroke-linejoin: round; }
.info, .question { color: var(--accent); }
.warning { color: light-dark(#b86a00, #f0a93b); }
.error { color: var(--danger); }
#text { min-height: 0; max-height: 100%; overflow: auto; overflow-wrap: anywhere; white-space: pre-wrap; user-select: text; cursor: text; padding-top: 2px; }
#box.whole #text { overflow: hidden; }
#message { margin: 0; font-weight: 600; font-size: 15px; }
#detail { margin: 8px 0 0; color: var(--quiet); }
#detail:empty { display: none; }
footer { grid-column: 1 / -1; padding-top: 20px; display: flex; flex-direction: column; gap: 16px; }
label { display: flex; align-items: start; gap: 8px; }
label input { width: 16px; height: 16px; margin: 2px 0 0; flex: none; accent-color: var(--accent); }
label[hidden] { display: none; }
`;

export const messageBoxBody = `
<main id="box" role="alertdialog" aria-labelledby="message" aria-describedby="detail">
  <div id="sign" aria-hidden="true"></div>
  <div id="text"><p id="message"></p><p id="detail"></p></div>
  <footer><label hidden><input type="checkbox"><span></span></label><div class="buttons"></div></footer>
</main>`;

/** Starts the message box. This function is passed to the page as a string, so it can't use imports or closures. */
export function startMessageBox(link: PageLink): void {
  const find = <Kind extends Element>(selector: string) => document.querySelector(selector) as Kind;
  const signs: Record<string, string> = {
    info: '<circle cx="12" cy="12" r="9"/><path d="M12 11v5M12 7.6v.1"/>',
    question:
      '<circle cx="12" cy="12" r="9"/><path d="M9.5 9.3a2.6 2.6 0 1 1 3.6 2.4c-.8.4-1.1.9-1.1 1.8M12 16.6v.1"/>',
    warning: '<path d="M12 4 2.8 20h18.4zM12 10v4.5M12 17.2v.1"/>',
    error: '<circle cx="12" cy="12" r="9"/><path d="m9 9 6 6M15 9l-6 6"/>',
  };

  link.offer({
    draw(view: MessageBoxView, room: { width: number; height: number }) {
      const sign = find('#sign');
      sign.className = view.kind;
      // The style fixes the image at 36 by 36 pixels, so the size measured below doesn't depend on
      // whether it has loaded.
      if (view.icon) sign.append(Object.assign(new Image(), { src: view.icon }));
      else if (signs[view.kind]) sign.innerHTML = `<svg viewBox="0 0 24 24">${signs[view.kind]}</svg>`;
      find('#message').textContent = view.message;
      find('#detail').textContent = view.detail;
      const checkbox = find<HTMLInputElement>('label input');
      checkbox.checked = view.checkboxChecked;
      find<HTMLElement>('label').hidden = !view.checkboxLabel;
      find('label span').textContent = view.checkboxLabel;

      // Reads the checkbox only now, so the answer holds its state at the moment of the click or
      // of Escape.
      const finish = (response: number) => link.ask('finish', { response, checkboxChecked: checkbox.checked });
      const buttons = view.buttons.map((label, index) => {
        const button = document.createElement('button');
        button.textContent = label;
        button.className = index === view.defaultId ? 'main' : '';
        button.addEventListener('click', () => finish(index));
        return button;
      });
      find('.buttons').replaceChildren(...buttons);
      window.addEventListener('keydown', (event) => {
        // Any key but these two gives undefined and moves nothing. The focus wraps around at both
        // ends: with three buttons, ArrowLeft on the first gives (0 - 1 + 3) % 3 = 2, the last
        // one.
        const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
        const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
        if (event.key === 'Escape') void finish(view.cancelId);
        // If no button has the keyboard focus, Enter presses the default button.
        else if (event.key === 'Enter' && at < 0) buttons[view.defaultId]?.click();
        else if (step && at >= 0) buttons[(at + step + buttons.length) % buttons.length]?.focus();
      });
      (buttons[view.defaultId] ?? buttons[0])?.focus();

      const box = find('#box');
      // The class `measured` gives the box its natural size, 380 to 540 pixels wide. Without it,
      // the box would take its size from the page around it instead of from its text.
      box.className = 'measured';
      const { width, height } = box.getBoundingClientRect();
      // With a room height of 1000, the limit is 850: a box of 900 gets 850 and its text scrolls,
      // while one of 300 keeps its height.
      const most = Math.round(room.height * 0.85);
      // If the text fits, the class `whole` hides the scroll bars. They could otherwise appear while the window is
      // still too small, and make the text narrower.
      box.className = height > most ? '' : 'whole';
      // Rounded up, because a window even a fraction of a pixel narrower than the box could wrap a
      // line and need more height.
      return { width: Math.ceil(width), height: Math.min(Math.ceil(height), most) };
    },
  });
}
