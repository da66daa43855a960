/*
 * Builds one row for each member of an overview, with what the viewer sees and may change there.
 * The number of active devices decides the shape: one or none puts the radio on the member's own
 * line, several give each device its own. Rights come from the viewer's role and the member's
 * status, and who drives comes from liveController, the same source the summary uses.
 */
import type { DualOverview } from '../../../../src/application/workspace/account/terms.ts';
import type { Member } from '../../../../src/modules/controlPlane/answers/collaboration.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { isActive, isOwnerView, liveController } from './control.ts';
import { dualSecondaryMemberName, nameOfDevice, nameOfMember } from './names.ts';

export type MemberRow = {
  memberId: string;
  identity: string;
  secondaryName: string | null;
  roleKey: TextKey;
  statusKey: 'dual.status.ACTIVE' | 'dual.status.REVOKED';
  isOwnerRow: boolean;
  isSelf: boolean;
  /** A member with several devices has one for each of them instead. */
  radio: DeviceOption | null;
  devices: DeviceOption[];
  reasonKey: TextKey | null;
  /**
   * False for a member with several devices, where the checked device carries the mark.
   */
  driving: boolean;
  /**
   * Null for the owner, whose right to edit isn't a setting.
   */
  settings: { checked: boolean; disabled: boolean; overridden: boolean } | null;
  revoke: boolean;
};

/** A device that can be given control. What is checked is what the control plane says, never a choice made here. */
export type DeviceOption = {
  deviceId: string | null;
  name: string;
  isViewerDevice: boolean;
  checked: boolean;
  disabled: boolean;
  handover: boolean;
};

/**
 * Keeps a place for the radio on the line of a member without an active device; it can't be
 * chosen.
 */
const NO_DEVICE: DeviceOption = {
  deviceId: null,
  name: '',
  isViewerDevice: false,
  checked: false,
  disabled: true,
  handover: false,
};

export function buildDualMemberRows(overview: DualOverview): MemberRow[] {
  const isOwner = isOwnerView(overview);
  const allowAll = overview.workspace.allowAllDualsToEditSettings;

  return overview.members.map((member) => {
    const isMember = isActive(member);
    const isDual = member.role === 'DUAL';
    const options = isMember ? optionsOf(member, overview) : [];
    const hasSeveral = options.length > 1;
    // With exactly one device the row takes the device's name and the member's moves to second
    // place: 'Office desk', then 'Ravi'. With several or none the member's name leads.
    const only = hasSeveral ? undefined : options[0];
    const lacking = options.length === 0 ? 'dual.executor.radio.noDevice' : null;
    // Needed for both revoking and changing the right to edit, so a revoked member's row offers
    // neither, even to the owner.
    const mayManage = isOwner && isMember;
    return {
      memberId: member.memberId,
      identity: only?.name ?? nameOfMember(member),
      secondaryName: only ? dualSecondaryMemberName(member.displayName, only.name) : null,
      roleKey: `dual.role.${member.role}`,
      statusKey: isMember ? 'dual.status.ACTIVE' : 'dual.status.REVOKED',
      isOwnerRow: !isDual,
      isSelf: member.memberId === overview.viewer.memberId,
      radio: hasSeveral ? null : (only ?? NO_DEVICE),
      devices: hasSeveral ? options : [],
      reasonKey: isMember ? lacking : 'dual.executor.radio.revoked',
      driving: !hasSeveral && liveController(overview)?.holderMemberId === member.memberId,
      settings: isDual
        ? { checked: member.canEditSettings, disabled: !mayManage || allowAll, overridden: allowAll }
        : null,
      revoke: mayManage && isDual,
    };
  });
}

/**
 * Inactive devices are dropped here, so they neither appear nor count towards having several. For
 * anyone but the owner every option is disabled, yet still shows who drives.
 */
function optionsOf(member: Member, overview: DualOverview): DeviceOption[] {
  return member.devices.filter(isActive).map((device) => {
    const isViewerDevice = device.deviceId === overview.viewer.deviceId;
    const checked = device.deviceId === liveController(overview)?.holderDeviceId;
    return {
      deviceId: device.deviceId,
      name: nameOfDevice(device),
      isViewerDevice,
      checked,
      disabled: !isOwnerView(overview),
      handover: checked && isViewerDevice && overview.executor.handoverRemainingMs > 0,
    };
  });
}
