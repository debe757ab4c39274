import type { BrowserWindow } from 'electron';

export interface BadgeStyle {
  backgroundColor: string;
  textColor: string;
}

/**
 * Draws the count in a filled circle, and returns a PNG data URL. The host sends this function to the page as text, so
 * the function can't use anything outside itself.
 */
function drawBadge(count: number, style: BadgeStyle): string {
  const canvas = document.createElement('canvas');
  canvas.width = 140;
  canvas.height = 140;
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
  pen.beginPath();
  pen.arc(70, 70, 65, 0, 2 * Math.PI);
  pen.fillStyle = style.backgroundColor;
  pen.fill();
  pen.textAlign = 'center';
  pen.fillStyle = style.textColor;
  pen.lineWidth = 1;
  pen.strokeStyle = '#B70509';
  pen.stroke();
  const text = String(count);
  if (text.length > 2) {
    pen.font = '75px arial';
    pen.fillText('99+', 70, 98);
  } else if (text.length === 2) {
    pen.font = '80px arial';
    pen.fillText(text, 65, 100);
  } else {
    pen.font = '100px arial';
    pen.fillText(text, 70, 105);
  }
  return canvas.toDataURL();
}

export class BadgeImageGenerator {
  constructor(
    private readonly win: BrowserWindow,
    private readonly style: BadgeStyle,
  ) {}

  generate(count: number): Promise<string> {
    return this.win.webContents.executeJavaScript(`(${drawBadge})(${Number(count)}, ${JSON.stringify(this.style)})`);
  }
}
