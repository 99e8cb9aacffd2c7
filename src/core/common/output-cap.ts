/** 3 dB zapasu: strona nie widzi głośności systemu, a głośniej telewizor zniekształca. */
export const DIGITAL_OUTPUT_LINEAR_CAP: number = 10 ** (-3 / 20);

/** Głośność, z jaką wolno zagrać; to, co nie jest dodatnią liczbą, znaczy ciszę. */
export function clampDigitalOutputLinear(volume: unknown): number {
  const level = Number(volume);
  return Number.isFinite(level) && level > 0 ? Math.min(level, DIGITAL_OUTPUT_LINEAR_CAP) : 0;
}
