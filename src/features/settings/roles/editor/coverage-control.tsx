/** Gives a module or a section whole, in part, or not at all. */
import { useState } from 'react';
import type { AccessGrants } from '@/common/access/effective-access';
import { canGive } from '@/common/rules/roles/give-rule';
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { SegmentedControl, type SegmentedOption } from '../controls/segmented-control';
import { editGrants, useGiverView } from '../model/editor-store';
import { setCoverage } from '../model/grant-operations';
import { grantCoverage, type Coverage } from '../model/grant-views';
import { kindOf, subdivisionKind } from '../model/tree-lookups';

interface CoverageChoice {
  coverage: Coverage;
  /** "Some" was chosen for a screen without access: nothing is granted yet, and its parts are offered. */
  isPicking: boolean;
  choose: (coverage: Coverage) => void;
}

export function useCoverageChoice(grants: AccessGrants, key: string): CoverageChoice {
  const [wantsSome, setWantsSome] = useState(false);
  const coverage = grantCoverage(grants, key);
  return {
    coverage,
    isPicking: wantsSome && coverage === 'none',
    choose(next) {
      setWantsSome(next === 'some' && coverage === 'none');
      editGrants((current) => setCoverage(current, key, next));
    },
  };
}

export function CoverageControl({ k, choice, editable }: { k: string; choice: CoverageChoice; editable: boolean }) {
  const giver = useGiverView();
  const isModule = kindOf(k) === 'module';
  const parts = subdivisionKind(k);
  const some: SegmentedOption<Coverage> = {
    value: 'some',
    label: parts === 'tabs' ? 'Sólo algunas pestañas' : 'Algunas secciones',
  };
  return (
    <SegmentedControl
      ariaLabel={isModule ? `Acceso al módulo «${nodeLabel(k)}»` : `Acceso a «${nodeLabel(k)}»`}
      value={choice.isPicking ? 'some' : choice.coverage}
      disabled={!editable}
      onChange={choice.choose}
      options={[
        { value: 'none', label: 'Sin acceso' },
        // A screen whose parts are all granted apart is partial too, once one of them is given.
        ...(parts || choice.coverage === 'some' ? [some] : []),
        {
          value: 'all',
          label: isModule ? 'Todo el módulo' : 'Toda la sección',
          refused: choice.coverage !== 'all' && !canGive(giver, k, 'open'),
        },
      ]}
    />
  );
}
