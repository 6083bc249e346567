/** The four documents that members sign when they join. They are the gym's, not the branch's. */
import { CardPair } from '@/features/settings/layout/public/settings-cards';
import { GYM_DOCUMENT_TYPES } from '@main/powersync/tables/enums';
import { ConfigTab } from '../config-tab';
import { GymDocumentCard } from './gym-document-card';
import type { DocumentActions } from './use-gym-documents';

/**
 * The same upload and deletion objects are spread into each card, which is what lets one running
 * upload close them all. The cards follow the order of GYM_DOCUMENT_TYPES, and a type added there
 * gets its card here without further work.
 */
export const DocumentsTab = (props: DocumentActions & { gymId: string }) => (
  <ConfigTab
    title="Documentos Legales"
    intro="Sube en PDF los documentos que los socios firman al inscribirse. Si tu gimnasio usa un solo documento que cubre el contrato y la carta responsiva, súbelo en una casilla y deja la otra vacía."
  >
    <CardPair>
      {GYM_DOCUMENT_TYPES.map((type) => (
        <GymDocumentCard key={type} documentType={type} {...props} />
      ))}
    </CardPair>
  </ConfigTab>
);
