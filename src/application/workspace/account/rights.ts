/*
 * Turns the page's unchecked input into calls that change members' rights, the settings policy or
 * the control mode. Each method first narrows its input and refuses it without any call if a field
 * doesn't fit. Changes of eligibility and control mode then refresh the executor state.
 */
import { asIdentifier } from '../../../modules/controlPlane/answers/values.ts';
import { asControlMode } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import { asBoolean, recordOf } from '../../../utils/readers.ts';
import type { Account } from './accountCalls.ts';
import { DUAL_OPERATION_CODE as CODE, type DualAnswer, refuse } from './terms.ts';

/** As the page has sent them. */
type Input<Field extends string> = Partial<Record<Field, unknown>>;

/**
 * One object serves all these refusals, and freezing it keeps a caller from altering it for the
 * others.
 */
const INVALID = Object.freeze(refuse(CODE.INPUT_INVALID));

/** What the members may do. Whether this one may say so is the control plane's to judge. */
export function createRights(account: Account) {
  const { tell } = account;

  return {
    async revokeMember(input: Input<'memberId'>): Promise<DualAnswer> {
      const memberId = asIdentifier(input.memberId);
      if (!memberId) return INVALID;
      // The read supplies the name, the role and the playing state for the dialog. It also catches
      // an unknown member before the owner is asked anything.
      const read = await account.readCollaboration();
      if (!read.ok) return read;
      const found = read.answer.members.find((member) => member.memberId === memberId);
      if (!found) return refuse(CODE.TARGET_UNKNOWN);
      const { displayName: memberName, role, isActiveExecutor } = found;
      const member = { memberId, memberName, role };
      if (!(await account.confirm({ kind: 'revoke-member', member, isActiveExecutor }))) return refuse(CODE.CANCELLED);
      return tell('revokeMember', { memberId });
    },
    async setSettingsPermission(input: Input<'memberId' | 'canEditSettings'>): Promise<DualAnswer> {
      // Both fields have to fit, or no call is made.
      const right = recordOf({ memberId: asIdentifier, canEditSettings: asBoolean })(input);
      return right ? tell('setMemberSettingsPermission', right) : INVALID;
    },
    async setExecutorEligibility(input: Input<'memberId' | 'canBecomeExecutor'>): Promise<DualAnswer> {
      const right = recordOf({ memberId: asIdentifier, canBecomeExecutor: asBoolean })(input);
      return right ? followControl(await tell('setMemberControlEligibility', right)) : INVALID;
    },
    async setSettingsPolicy(input: Input<'allowAllDualsToEditSettings'>): Promise<DualAnswer> {
      const policy = recordOf({ allowAllDualsToEditSettings: asBoolean })(input);
      return policy ? tell('setSettingsPolicy', policy) : INVALID;
    },
    async setControlMode(input: Input<'controlMode' | 'designatedControllerMemberId'>): Promise<DualAnswer> {
      const controlMode = asControlMode(input.controlMode);
      const designatedControllerMemberId = asIdentifier(input.designatedControllerMemberId);
      // A missing designated member is fine and is sent as null. One that is given but unreadable
      // is refused, as sending null instead would set the mode without the member that the page
      // had named.
      if (!controlMode || designatedControllerMemberId !== (input.designatedControllerMemberId ?? null)) return INVALID;
      return followControl(await account.setControlMode({ controlMode, designatedControllerMemberId }));
    },
  };

  /** The change may have moved control. */
  async function followControl(outcome: DualAnswer): Promise<DualAnswer> {
    // A failed change is returned as it came, with no refresh. After a success only `ok` goes
    // back, without the controller from the answer.
    if (!outcome.ok) return outcome;
    await account.refreshExecutor();
    return { ok: true };
  }
}
