/*
 * Turns members and devices into the text the screen shows, with a shortened id where no display
 * name is set. The label of a holder leaves the member out when the two names overlap.
 */
import type { Device, Member } from '../../../../src/modules/controlPlane/answers/collaboration.ts';

const SHORT_ID_LENGTH = 10;

export function dualShortId(id: string | null | undefined): string {
  if (!id) return '-';
  return id.length > SHORT_ID_LENGTH ? `${id.slice(0, SHORT_ID_LENGTH)}…` : id;
}

export const nameOfMember = ({ displayName, memberId }: Member): string => displayName ?? dualShortId(memberId);
export const nameOfDevice = ({ displayName, deviceId }: Device): string => displayName ?? dualShortId(deviceId);

/** The member's name where it adds something: not beside "Ranger's PC". */
export function dualSecondaryMemberName(memberName: string | null, deviceLabel: string): string | null {
  // "Ranger" and "Ranger's PC" become "ranger" and "rangerspc", so the first is found in the
  // second and the answer is null. A null name becomes the empty text, which is part of every
  // text, and ends in null too.
  const member = comparable(memberName ?? '');
  const device = comparable(deviceLabel);
  return member.includes(device) || device.includes(member) ? null : memberName;
}

export function labelOfHolder(memberName: string | null, deviceLabel: string): string {
  return dualSecondaryMemberName(memberName, deviceLabel) ? `${memberName} · ${deviceLabel}` : deviceLabel;
}

function comparable(label: string): string {
  return label.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');
}
