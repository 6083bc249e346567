export { normalizarIdentidad, repararSurrogados } from '@/common/text/identity';
