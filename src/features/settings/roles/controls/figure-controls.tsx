/** How a role sees one figure, and how far hiding it protects its data. */
import { Info, Lock } from 'lucide-react';
import { FIGURE_MODE_RANK, type AccessGrants, type FigureMode } from '@/common/access/effective-access';
import { MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { canGive } from '@/common/rules/roles/give-rule';
import { labelPath, nodeLabel } from '@/common/rules/roles/node-labels';
import { Tooltip, TooltipContent, TooltipTrigger } from '@/common/ui/overlays/tooltip';
import { editGrants, useGiverView } from '../model/editor-store';
import { figureProtection } from '../model/figure-protection';
import { setFigureMode } from '../model/grant-operations';
import { figureModeUnder, impliedByOf, parentVisible } from '../model/grant-views';
import { quotedLabels } from '../model/labels';
import { SegmentedControl, type SegmentedOption } from './segmented-control';

/**
 * The masked option is labelled with the asterisks themselves, which read badly aloud, so it has a
 * spoken label as well.
 */
const FIGURE_MODE_OPTIONS: readonly SegmentedOption<FigureMode>[] = [
  { value: 'show', label: 'Visible' },
  { value: 'mask', label: MASKED_AMOUNT_TEXT, ariaLabel: 'Con asteriscos' },
  { value: 'hide', label: 'Oculta' },
];

interface FigureProps {
  k: string;
  grants: AccessGrants;
}

/**
 * A figure that something else in the role already includes gets a sentence naming those sources
 * and no control, since there is no mode to choose. Otherwise the three modes are offered,
 * disabled while the screen above the figure is closed. An option is refused only if it ranks
 * above the current mode and the giver can't give it, so the current mode and lower ones stay open
 * to everybody who may edit. The change is applied to the grants current at that moment, not to
 * those of this render.
 */
export function FigureModeControl({
  k,
  grants,
  disabled = false,
  size,
}: FigureProps & { disabled?: boolean; size: 'sm' | 'md' }) {
  const giver = useGiverView();
  // Checked before the mode, because an included figure is visible whatever mode is chosen for it.
  const sources = impliedByOf(grants, k);
  if (sources.length > 0)
    return <span className="text-xs text-success">Visible: la incluye {quotedLabels(sources)}</span>;
  const mode = figureModeUnder(grants, k);
  return (
    <SegmentedControl
      ariaLabel={`Cómo ve «${nodeLabel(k)}»`}
      size={size}
      value={mode}
      disabled={disabled || !parentVisible(grants, k)}
      options={FIGURE_MODE_OPTIONS.map((option) => ({
        ...option,
        refused: FIGURE_MODE_RANK[option.value] > FIGURE_MODE_RANK[mode] && !canGive(giver, k, option.value),
      }))}
      onChange={(next) => editGrants((current) => setFigureMode(current, k, next))}
    />
  );
}

const NOTE = 'inline-flex items-center gap-1 text-xs text-secondary [&_svg]:size-3 [&_svg]:shrink-0';

/**
 * Protection on the server is reported first, and then nothing more is explained. Otherwise hiding
 * works on the screen only, and if `via` names a node that brings the data to the computer anyway,
 * an icon explains it.
 */
export function FigureProtectionNote({ k, grants }: FigureProps) {
  const { serverProtected, via, onlyOwn } = figureProtection(grants, k);
  if (serverProtected)
    return (
      <span className={NOTE}>
        <Lock aria-hidden />
        {onlyOwn ? 'Protegida en servidor · sólo le llega lo suyo' : 'Protegida en servidor'}
      </span>
    );
  // Stays falsy without a `via`, which leaves out the icon. The same sentence is the icon's
  // accessible name, so it doesn't depend on opening the tooltip.
  const why = via && `Aunque la ocultes aquí, el dato llega al equipo porque el rol ve «${labelPath(via)}».`;
  return (
    <span className={NOTE}>
      Sólo en pantalla
      {why && (
        <Tooltip>
          <TooltipTrigger
            delay={150}
            closeOnClick={false}
            aria-label={why}
            className="-m-1 rounded-full p-1.5 hover:text-main"
          >
            <Info aria-hidden />
          </TooltipTrigger>
          <TooltipContent>{why}</TooltipContent>
        </Tooltip>
      )}
    </span>
  );
}
