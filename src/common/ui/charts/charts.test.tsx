/*
 * Renders the charts in a browser and checks what can be read there: the boxes of the SVG marks,
 * the axis labels, the hidden table and the tooltip. Short rows go through small builders into a
 * chart, and the query helpers then read the page. Bar and line charts run through one shared set
 * of cases, while the ring and the sparkline have their own.
 */
import type { ReactNode } from 'react';
import { describe, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { MASKED_AMOUNT } from '../../money/money-display';
import { BarChart } from './bar-chart';
import { type ChartValue, MONEY_FORMAT } from './chart-values';
import { LineChart } from './line-chart';
import { RingChart, type RingSlice } from './ring-chart';
import { Sparkline } from './sparkline';

/**
 * A row without a third item leaves the second series undefined there, which the table writes as a
 * dash.
 */
type Row = [day: string, cash: ChartValue, card?: ChartValue];

const SERIES = [
  { name: 'Efectivo', value: (row: Row) => row[1] },
  { name: 'Tarjeta', value: (row: Row) => row[2] },
];
const propsOf = (data: Row[]) => ({ label: 'Cobros', data, category: ([day]: Row) => day, format: MONEY_FORMAT });
const inBox = (chart: ReactNode, width = 400) => <div style={{ width }}>{chart}</div>;
const bars = (data: Row[], props?: { stacked?: true; horizontal?: true }) =>
  inBox(<BarChart {...propsOf(data)} series={SERIES} {...props} />);

/**
 * Locators look the element up on each use, so these two can stand before any render and survive a
 * rerender.
 */
const plot = page.getByRole('application');
const tooltip = page.getByRole('tooltip');
/**
 * Unlike the locators this reads the document at once, so it has to be called after the render, or
 * polled.
 */
const all = (selector: string) => [...document.querySelectorAll(`figure ${selector}`)];
const boxesOf = (selector: string) => all(selector).map((element) => element.getBoundingClientRect());
/**
 * Yields tick and category labels together, those at the left first and then those below.
 */
const axisLabels = () => all('[aria-hidden] > span.truncate');
const tableRows = () => all('tbody tr').map((row) => [...row.children].map((cell) => cell.textContent));

/** Reads the ends of each bar off the axis labels, as a user would. */
function barRanges(horizontal = false) {
  // Labels are centred on their tick, so the middle of the text is the position of the value. The
  // axis must have ticks at both $0 and $100.
  const middleOf = (text: string) => {
    const { x, y, width, height } = axisLabels()
      .find((label) => label.textContent === text)!
      .getBoundingClientRect();
    return horizontal ? x + width / 2 : y + height / 2;
  };
  const [zero, hundred] = [middleOf('$0'), middleOf('$100')];
  // Works in both directions: with $0 at 150 px and $100 at 90 px, 114 px gives -36 / -60, so 60.
  // Adding 0 turns a rounded -0 into 0.
  const valueAt = (position: number) => Math.round(((position - zero) / (hundred - zero)) * 100) + 0;
  return boxesOf('path').map((box) => (horizontal ? [box.left, box.right] : [box.bottom, box.top]).map(valueAt));
}

test('the text alternative of a long series ends up with every row, in order', async () => {
  // More than two batches of 60 rows, so the table needs two further frames, and the check has to
  // poll.
  const days = Array.from({ length: 130 }, (_, day): Row => [`día ${day}`, day]);
  await render(inBox(<LineChart {...propsOf(days)} series={SERIES} />));
  await expect.poll(tableRows).toEqual(days.map(([name], day) => [name, `$${day}.00`, '—']));
});

describe('bars', () => {
  const data: Row[] = [
    ['lun', 60, 80],
    ['mar', -30, 50],
    ['mié', -20, -10],
  ];

  // Stacked values pile up separately on each side of zero: 60 and 80 end at 140, -20 and -10 at
  // -30, while -30 and 50 both start from zero.
  test.each([
    [{}, '0..60 0..80 -30..0 0..50 -20..0 -10..0'],
    [{ stacked: true }, '0..60 60..140 -30..0 0..50 -20..0 -30..-20'],
    [{ stacked: true, horizontal: true }, '0..60 60..140 -30..0 0..50 -20..0 -30..-20'],
  ] as const)('with %j reach their values on the axis and stay inside it', async (props, ranges) => {
    await render(bars(data, props));
    expect(
      barRanges('horizontal' in props)
        .map((range) => range.join('..'))
        .join(' '),
    ).toBe(ranges);
    const area = plot.element().getBoundingClientRect();
    for (const { top, right } of boxesOf('path')) expect([top >= area.top, right <= area.right]).toEqual([true, true]);
  });

  test('follow the width of their container', async () => {
    const { container } = await render(bars(data));
    // Changed in the page without a new render, so the chart has to notice its new size by itself.
    (container.firstElementChild as HTMLElement).style.width = '200px';
    const left = container.getBoundingClientRect().left;
    await expect.poll(() => boxesOf('path').at(-1)!.right - left).toBeLessThan(200);
  });

  test('show the values under the pointer, and the same ones by keyboard', async () => {
    const screen = await render(bars(data));
    // Hovering aims at the centre, which lies in the second of three bands.
    await plot.hover();
    await expect.element(tooltip).toHaveTextContent('marEfectivo -$30.00Tarjeta $50.00');
    // This corner belongs to the figure but lies outside the plot, so the pointer leaves it.
    await page.getByRole('figure').hover({ position: { x: 1, y: 1 } });
    await expect.element(tooltip).not.toBeInTheDocument();

    // Focus starts at the first row, and the arrows stop at either end instead of wrapping round.
    for (const [keys, day] of [
      ['{Tab}', 'lun'],
      ['{ArrowLeft}', 'lun'],
      ['{ArrowRight}', 'mar'],
      ['{End}{ArrowRight}', 'mié'],
    ] as const) {
      await userEvent.keyboard(keys);
      await expect.element(tooltip).toHaveTextContent(day);
    }
    // The active row was the third and no longer exists, so the tooltip has to go. The plot must
    // keep its focus, because the next key comes without another Tab.
    await screen.rerender(bars(data.slice(0, 1)));
    await expect.element(tooltip).not.toBeInTheDocument();
    await userEvent.keyboard('{Home}');
    await expect.element(tooltip).toHaveTextContent('lun');
    await userEvent.keyboard('{Escape}');
    await expect.element(tooltip).not.toBeInTheDocument();
  });
});

describe.each([
  ['bar', BarChart<Row>],
  ['line', LineChart<Row>],
])('a %s chart', (_kind, Chart) => {
  const chart = (data: Row[]) => inBox(<Chart {...propsOf(data)} series={SERIES.slice(0, 1)} />);
  const rowsOf = (count: number, name: string) =>
    Array.from({ length: count }, (_, day): Row => [`${day} ${name}`, day]);

  test.each<[string, Row[]]>([
    ['no rows', []],
    [
      'only zeros',
      [
        ['lun', 0],
        ['mar', 0],
      ],
    ],
    [
      'a value that is not a number',
      [
        ['lun', NaN],
        ['mar', 5],
      ],
    ],
    ['a year of days', rowsOf(365, 'dic 2026')],
    ['a few long labels', rowsOf(4, 'Coordinación de clases grupales')],
    ['many long labels', rowsOf(14, 'Coordinación de clases grupales')],
  ])('with %s keeps its labels apart and inside, with the first and the last', async (_case, data) => {
    const { container } = await render(chart(data));
    expect(container.innerHTML).not.toMatch(/NaN|Infinity/);
    // Money ticks start with a dollar sign, and no case has negative numbers, so only category
    // labels remain.
    const labels = axisLabels().filter(({ textContent }) => !textContent.startsWith('$'));
    expect([labels[0]?.textContent, labels.at(-1)?.textContent]).toEqual([data[0]?.[0], data.at(-1)?.[0]]);
    const frame = container.querySelector('figure')!.getBoundingClientRect();
    const edges = labels.map((label) => label.getBoundingClientRect()).flatMap(({ left, right }) => [left, right]);
    const inOrder = [frame.left, ...edges, frame.right];
    // From the frame's left edge through each label to its right edge, no position may step back
    // by over half a pixel. After a label ending at 50, one starting at 49.8 passes and one at 48
    // overlaps. The first entry compares with NaN and passes.
    expect(inOrder.filter((edge, index) => edge < inOrder[index - 1]! - 0.5)).toEqual([]);
  });

  test('shows a single value', async () => {
    await render(chart([['lun', 40]]));
    // A line through one value has no area and is filtered out, leaving the dot that stands for a
    // value without neighbours.
    expect(boxesOf('svg :is(path, circle)').filter(({ width, height }) => width * height > 0)).toHaveLength(1);
  });

  test('draws a masked value as a gap, and says so', async () => {
    // The last value is masked in both renders, so the note about hidden figures takes up the same
    // height in each and the drawings can be compared exactly.
    const withMiddle = (value: ChartValue) =>
      chart([
        ['lun', 40],
        ['mar', value],
        ['mié', 90],
        ['jue', MASKED_AMOUNT],
      ]);
    const drawing = () => [all('svg')[0]!.innerHTML, axisLabels().map((label) => label.outerHTML)];
    const screen = await render(withMiddle(null));
    const withGap = drawing();
    await screen.rerender(withMiddle(MASKED_AMOUNT));
    expect(drawing()).toEqual(withGap);
    await expect.element(page.getByText(/^Incompleta/)).toBeVisible();
    expect(tableRows()).toEqual([
      ['lun', '$40.00'],
      ['mar', '*****'],
      ['mié', '$90.00'],
      ['jue', '*****'],
    ]);
    await userEvent.keyboard('{Tab}{ArrowRight}');
    await expect.element(tooltip).toHaveTextContent('marEfectivo *****');
  });

  test('with only masked values has no axis at all', async () => {
    const screen = await render(chart([['lun', MASKED_AMOUNT]]));
    expect(screen.container.textContent).toBe('*****');
    // The measured element is absent while everything is masked, so its size has to be picked up
    // when it first appears.
    await screen.rerender(chart([['lun', 40]]));
    await expect.element(plot).toBeVisible();
  });
});

describe('a ring', () => {
  const ring = (slices: RingSlice[], total?: RingSlice['value']) => (
    <RingChart label="Ingresos" slices={slices} total={total} format={MONEY_FORMAT} />
  );
  const products = { name: 'Productos', value: 25 };

  test('lists every part in the given order, and draws the positive ones', async () => {
    await render(
      ring([products, { name: 'Recargas', value: -10 }, { name: 'Planes', value: 75, tooltip: '3 ventas' }]),
    );
    // Shares are parts of the positive sum, 25 + 75 = 100, whereas the total below also counts the
    // -10 and gives 90.
    expect(tableRows()).toEqual([
      ['Productos', '$25.00', '25%'],
      ['Recargas', '-$10.00', '—'],
      ['Planes', '$75.00', '75%'],
    ]);
    await expect.element(plot).toHaveTextContent('Total$90.00');
    // A quarter, from the top clockwise.
    const [quarter, rest] = boxesOf('path');
    expect(all('path')).toHaveLength(2);
    // A quarter is one radius wide and the other three quarters span the full diameter, hence one
    // half.
    expect(quarter!.width / rest!.width).toBeCloseTo(0.5, 1);
    expect(quarter!.left).toBeGreaterThan(rest!.left + rest!.width / 2);
    await userEvent.keyboard('{Tab}{End}');
    await expect.element(tooltip).toHaveTextContent('PlanesTotal 3 ventas');
  });

  test('takes its shares from a larger total', async () => {
    await render(ring([products], 50));
    expect(tableRows()).toEqual([['Productos', '$25.00', '50%']]);
  });

  test('takes what floating-point arithmetic leaves of a zero for zero', async () => {
    // The sum leaves about 5.6e-17, which as the only positive part would otherwise fill the whole
    // ring.
    await render(ring([{ name: 'Productos', value: 0.1 + 0.2 - 0.3 }]));
    expect(tableRows()).toEqual([['Productos', '$0.00', '—']]);
    expect(all('path')).toEqual([]);
  });

  test('with a masked part shows no angle, share or total from which it could be worked out', async () => {
    // With 25 known, a total of 100 would reveal the masked 75, and so would the slice's own
    // tooltip text; none of them may appear.
    const { container } = await render(ring([products, { name: 'Nómina', value: MASKED_AMOUNT, tooltip: '75%' }], 100));
    await userEvent.keyboard('{Tab}{End}');
    await expect.element(tooltip).toHaveTextContent('NóminaTotal *****');
    expect(all('path')).toEqual([]);
    expect(container.textContent).not.toMatch(/%|100|75/);
  });
});

// The lowest value sits at y 26 and the highest at 2, so 10, halfway from -10 to 30, lands on 14.
// Equal values lie at the bottom; a single value or a masked one gives no line.
test.each<[ChartValue[], string | undefined]>([
  [[-10, 30, 10], '0.00,26.00 50.00,2.00 100.00,14.00'],
  [[7, 7], '0.00,26.00 100.00,26.00'],
  [[7], undefined],
  [[7, MASKED_AMOUNT, 9], undefined],
])('the sparkline of %j is %s', async (values, points) => {
  const { container } = await render(<Sparkline values={values} />);
  expect(container.querySelector('polyline')?.getAttribute('points')).toBe(points);
});
