/** The zoom levels in the page bar's menu. 1 is 100%. */
export const PDF_ZOOM_STEPS = [0.5, 0.75, 1, 1.25, 1.5, 2, 3, 4] as const;
