/** What axe-core finds on a page. */
import axe from 'axe-core';
import type { Page } from 'playwright-core';

/** Once for each document. */
export const loadAxe = (page: Page) => page.evaluate(axe.source);

/** The serious findings inside `context`. */
export async function accessibilityFindings(
  page: Page,
  context: { include: string[] } | { exclude: string[] },
): Promise<string[]> {
  const { violations } = await page.evaluate(
    (where) => (window as unknown as { axe: typeof axe }).axe.run(where, { resultTypes: ['violations'] }),
    context,
  );
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html, failureSummary }) => `${id}: ${html}\n${failureSummary}`));
}
