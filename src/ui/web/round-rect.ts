/** Dokłada do ścieżki prostokąt o okrągłych rogach. `roundRect` umieją dopiero przeglądarki z 2022 roku. */
export function addRoundRect(
  pen: CanvasPath,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
): void {
  const corner = Math.min(radius, width / 2, height / 2);
  const [right, bottom] = [x + width, y + height];
  pen.moveTo(x + corner, y);
  pen.arcTo(right, y, right, bottom, corner);
  pen.arcTo(right, bottom, x, bottom, corner);
  pen.arcTo(x, bottom, x, y, corner);
  pen.arcTo(x, y, right, y, corner);
  pen.closePath();
}
