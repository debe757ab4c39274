const images = import.meta.glob<string>('../../../node_modules/pdfjs-dist/web/images/annotation-*.svg', {
  eager: true,
  query: '?inline',
  import: 'default',
});

const icons = new Map(Object.entries(images).map(([path, image]) => [path.replace(/^.*\//, ''), image]));

function dress(image: HTMLImageElement): void {
  const icon = icons.get(image.getAttribute('src')?.replace(/^.*\//, '') ?? '');
  if (icon) image.src = icon;
}

/**
 * Shows the icons of a PDF's notes, because the PDF library can't find the icon files. Returns a function that stops
 * this.
 */
export function showAnnotationIcons(viewer: HTMLElement): () => void {
  const dressAll = (root: ParentNode) => {
    for (const image of root.querySelectorAll('img')) dress(image);
  };
  const observer = new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (node instanceof HTMLImageElement) dress(node);
      else if (node instanceof Element) dressAll(node);
    }
  });
  dressAll(viewer);
  observer.observe(viewer, { childList: true, subtree: true });
  return () => observer.disconnect();
}
