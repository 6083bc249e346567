/** How the role sees the amounts and delicate figures of one page. */
import { labelPath } from '@/common/rules/roles/node-labels';
import { countOf } from '@/common/text/counts';
import { figuresSharingPermission, sharedPermissionKey } from '../model/figure-protection';
import { impliedByOf, parentVisible } from '../model/grant-views';
import { pairLabel } from '../model/labels';
import { FigureModeControl, FigureProtectionNote } from './figure-controls';
import { Highlight } from './highlight';
import { giveScreenFirst, ItemCard, labelWithTab, type ItemCardProps } from './item-card';

/**
 * Splits the page's figures into those that stand alone and those that share a permission with
 * another figure here. With figures A, B and C, where A and C share one, B is drawn first as a
 * plain row, then a dashed box with A and C. The order can therefore differ from that of
 * `page.figures`.
 */
export function RoleFiguresCard({ wide, ...card }: ItemCardProps) {
  const { figures } = card.page;
  // Only companions on this page count. The split relies on `figuresSharingPermission` leaving out
  // the key itself; otherwise no figure would ever be lone.
  const companionsOf = (key: string) => figuresSharingPermission(key).filter((other) => figures.includes(other));
  const lone = figures.filter((key) => companionsOf(key).length === 0);
  // A set, so that several figures with one permission give a single box.
  const sharedPermissions = new Set(
    figures.filter((key) => !lone.includes(key)).map((key) => sharedPermissionKey(key)!),
  );
  const rows = (keys: string[]) => keys.map((key) => <RoleFigureRow key={key} k={key} {...card} />);
  // A shared key can join several permissions with "+", so it is split and each part gets its own
  // label.
  const boxes = [...sharedPermissions].map((permission) => (
    <li key={permission} className="my-1 rounded-control border border-dashed border-line-strong px-2.5 py-2">
      <p className="text-xs text-secondary">
        Comparten el permiso «{permission.split('+').map(pairLabel).join(' + ')}»: si una se ve, el dato de todas llega
        a su computadora.
      </p>
      <ul>{rows(figures.filter((key) => sharedPermissionKey(key) === permission))}</ul>
    </li>
  ));
  return (
    <ItemCard title="Cifras" empty="Esta sección no muestra cifras delicadas." wide={wide}>
      {[...rows(lone), ...boxes]}
    </ItemCard>
  );
}

/**
 * One figure with its mode, its protection and the reasons for both, drawn the same alone or in a
 * box.
 */
function RoleFigureRow({ k, page, grants, editable, matches }: ItemCardProps & { k: string }) {
  // Companions on other pages have no box here, so the row lists them in a fold-out instead.
  const elsewhere = figuresSharingPermission(k).filter((other) => !page.figures.includes(other));
  // An included figure needs no such hint: its control is replaced by a sentence that it is
  // visible, even if its screen is closed.
  const needsScreen = impliedByOf(grants, k).length === 0 && !parentVisible(grants, k);
  return (
    <li className="flex flex-col gap-1 py-1.5">
      <p>
        <Highlight when={matches?.has(k)}>{labelWithTab(k)}</Highlight>
      </p>
      <FigureModeControl k={k} grants={grants} disabled={!editable} size="md" />
      <FigureProtectionNote k={k} grants={grants} />
      {needsScreen && <p className="text-xs text-secondary">{giveScreenFirst(k)}</p>}
      {elsewhere.length > 0 && (
        <details className="text-xs text-secondary">
          <summary className="w-fit cursor-pointer rounded-sm hover:text-main">
            Comparte permiso con {countOf(elsewhere.length, 'cifra más', 'cifras más')}
          </summary>
          <ul className="mt-1 list-disc pl-4">
            {elsewhere.map((other) => (
              <li key={other}>{labelPath(other)}</li>
            ))}
          </ul>
        </details>
      )}
    </li>
  );
}
