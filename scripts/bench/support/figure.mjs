// One line of `npm run bench`.

/**
 * @typedef {object} Figure
 * @property {string} area
 * @property {string} name
 * @property {number} value
 * @property {string} unit
 * @property {number | null} floor the baseline: the same work without the desk, measured in the same run
 * @property {number | null} ratio value divided by floor
 * @property {string | null} aim
 * @property {boolean | null} ok whether the aim is met; null where there is none
 */

const round = (/** @type {number} */ value) => Number(value.toPrecision(3));

/**
 * @param {{ name: string, value: number, unit: string, floor?: number, atMost?: number, atMostTimes?: number }} measured
 * `atMost` is the aim for the value, `atMostTimes` the aim for its ratio to the floor
 * @returns {Omit<Figure, 'area'>}
 */
export function figure({ name, value, unit, floor, atMost, atMostTimes }) {
  const ratio = floor === undefined ? null : value / floor;
  const aims = [
    ...(atMost === undefined ? [] : [{ aim: `≤ ${atMost} ${unit}`, ok: value <= atMost }]),
    ...(atMostTimes === undefined || ratio === null ? [] : [{ aim: `≤ ${atMostTimes}×`, ok: ratio <= atMostTimes }]),
  ];
  return {
    name,
    value: round(value),
    unit,
    floor: floor === undefined ? null : round(floor),
    ratio: ratio === null ? null : round(ratio),
    aim: aims.map(({ aim }) => aim).join(', ') || null,
    ok: aims.length === 0 ? null : aims.every(({ ok }) => ok),
  };
}

/** @param {number[]} values */
export function median(values) {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN;
}
