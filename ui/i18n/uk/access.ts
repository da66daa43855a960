/*
 * Gives Ukrainian explanations for access problems, keyed by uppercase codes that must stay
 * exactly as written. The English object is imported as a type only, so it shapes the keys without
 * being loaded at run time.
 */
import type { access as english } from '../en/access.ts';

/**
 * A missing or extra key fails compilation, but the values are plain strings, so wording goes
 * unchecked.
 */
export const access: Record<keyof typeof english, string> = {
  'access.problem.DEVICE_REVOKED':
    'Цей пристрій або його учасник більше не має доступу. Зверніться до власника робочого простору.',
  'access.problem.ACCESS_SUSPENDED':
    'Робочий простір або його акаунт призупинено. Зверніться до власника робочого простору.',
  'access.problem.CONFIGURATION_ERROR':
    'У цій збірці неправильно налаштовано з’єднання із сервером керування. Зверніться до адміністратора.',
  'access.problem.SECURE_STORAGE_UNAVAILABLE':
    'Захищене сховище системи недоступне, тому ключ пристрою не можна ні зберегти, ні прочитати. Розблокуйте системне сховище ключів і спробуйте ще раз.',
};
