/*
 * Starts an HTTP service for one workspace held in memory, and answers a handle for driving it.
 * The controller, the families and the helpers here share a single workspace object by reference,
 * so a change made through one is seen by the others. The families' methods are flattened into one
 * table for the server, while the families themselves are spread into the handle. Joining works
 * directly on the workspace; `ask` goes over HTTP, as a device would.
 */
import { randomBytes } from 'node:crypto';
import { createAudit } from './audit.ts';
import { createClock, type Time } from './clock.ts';
import { createController } from './controller.ts';
import { serveFamilies } from './families.ts';
import { createFaults } from './faults.ts';
import { type Device, type Member, mintId, type Workspace } from './model.ts';
import { type Body, isBody } from './routes.ts';
import { startServer } from './server.ts';
import { createSigner } from './signer.ts';

export type ControlPlane = Awaited<ReturnType<typeof startControlPlane>>;

export type ControlPlaneOptions = { time?: Time } & Partial<
  Pick<Workspace, 'name' | 'worldHost' | 'controlMode' | 'allowAllDualsToEditSettings'>
>;

type Rights = Partial<Pick<Member, 'canEditSettings' | 'canBecomeExecutor'>>;

/** Stands in for the service through which several devices share one account: one workspace, on this machine. */
export async function startControlPlane({ time, ...chosen }: ControlPlaneOptions = {}) {
  // `chosen` is spread last so that it overrides the defaults.
  const workspace: Workspace = {
    id: mintId('ws'),
    name: 'Practice workspace',
    worldHost: null,
    isSuspended: false,
    controlMode: 'OWNER_ONLY',
    designatedControllerMemberId: null,
    allowAllDualsToEditSettings: false,
    members: [],
    devices: [],
    ...chosen,
  };
  const clock = createClock(time);
  const audit = createAudit(clock);
  const signer = createSigner();
  const faults = createFaults();
  const core = { workspace, clock, audit, signer, controller: createController(workspace, clock) };
  const families = serveFamilies(core);
  // The table is flat: if two families used one method name, the later family's would silently
  // replace the earlier one's.
  const methods = Object.assign({}, ...Object.values(families).map((family) => family.methods));
  // `close` is kept out of the handle, which is stopped by disposing of it.
  const { close, ...server } = await startServer(core, methods, faults);

  return {
    ...core,
    ...families,
    ...server,
    addDevice,
    filesOf,
    ask,
    fault: faults.fault,
    mend: faults.mend,
    /** What a build must say in its package.json to use this plane. */
    manifest: { taloven: { controlPlaneUrl: server.url, trustedLeaseKeys: [signer.trustedKey] } },
    /** The owner's first device. */
    owner: join({ name: 'Olive', role: 'OWNER', canEditSettings: true, canBecomeExecutor: true }),
    /** A new member; answers his first device. */
    addDual: (name: string, rights: Rights = {}) =>
      join({ name, role: 'DUAL', canEditSettings: false, canBecomeExecutor: true, ...rights }),
    /** The ledger's lines of one method. */
    calls: (method: string, device?: Device) =>
      server.ledger.filter((line) => line.method === method && (!device || line.device === device)),
    // Disposal is synchronous, so closing is only started here and not awaited.
    [Symbol.dispose]: () => void close(),
  };

  // The null actor records the joining as the administrator's act.
  function join(facts: Omit<Member, 'id' | 'isRevoked'>): Device {
    const member = { ...facts, id: mintId('mem'), isRevoked: false };
    workspace.members.push(member);
    audit.note('MEMBER_JOINED', null, { type: 'MEMBER', id: member.id, after: { role: member.role } });
    return addDevice(member, `${member.name}'s desk`);
  }

  // The device holds the member object itself, so a later change of the member's rights shows
  // through each of his devices. The credential is 32 random bytes, 43 characters in base64url,
  // and `ask` sends it as the bearer token.
  function addDevice(member: Member, name: string): Device {
    const device = {
      id: mintId('dev'),
      name,
      member,
      credential: randomBytes(32).toString('base64url'),
      lastSeenAt: null,
    };
    workspace.devices.push(device);
    return device;
  }

  /** What joining leaves in a device's data folder, by the names there. */
  function filesOf({ id, name, member, credential }: Device, seal: (text: string) => Buffer) {
    // A snapshot: files made before a change of control mode go on naming the old mode.
    const identity = {
      workspaceId: workspace.id,
      memberId: member.id,
      deviceId: id,
      role: member.role,
      workspaceName: workspace.name,
      deviceName: name,
      lastObservedControlMode: workspace.controlMode,
    };
    // The caller brings the sealing; base64 makes its bytes fit for JSON.
    return {
      'state/workspace/workspace-identity.json': { kind: 'taloven-workspace-identity', recordVersion: 1, identity },
      'state/workspace/device-credential.json': {
        kind: 'taloven-device-credential',
        recordVersion: 1,
        protection: 'os-secure-storage',
        sealed: seal(credential).toString('base64'),
      },
    };
  }

  /** Asks as a device that runs nowhere: `ask(owner, 'PUT /workspace/settings', { … })`. A refusal is a failure. */
  async function ask({ credential }: Device, route: string, body?: Body): Promise<Body> {
    // 'PUT /workspace/settings' splits into 'PUT' and '/workspace/settings', so the route needs
    // exactly one space.
    const [method, path] = route.split(' ');
    const headers = { authorization: `Bearer ${credential}` };
    // Without a body, JSON.stringify gives undefined and fetch sends none, as a GET requires.
    const response = await fetch(`${server.url}/api/v1${path}`, { method, headers, body: JSON.stringify(body) });
    const answer: unknown = await response.json();
    if (!response.ok || !isBody(answer)) throw new Error(`${route} was refused: ${JSON.stringify(answer)}`);
    return answer;
  }
}
