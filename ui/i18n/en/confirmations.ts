/** What the window asks before a dangerous step of the shared account or of web access. */
export const confirmations = {
  'dual.common.unknown': 'unknown',
  'dual.confirm.cancel': 'Cancel',
  'dual.confirm.memberOnDevice': '{{member}} on {{device}}',
  'dual.confirm.nobody': 'nobody',
  'dual.confirm.transfer.title': 'Transfer control?',
  'dual.confirm.transfer.current': 'Current executor: {{current}}',
  'dual.confirm.transfer.target': 'New executor: {{target}}',
  'dual.confirm.transfer.prepareShared':
    'Before the transfer, the account switches to shared control, so the owner and the chosen DUAL devices can take turns.',
  'dual.confirm.transfer.prepareEligible': '{{member}} will be allowed to act as executor.',
  'dual.confirm.transfer.consequence':
    'The current executor will lose gameplay authority. It stops gameplay at its next check, or at the latest when its lease runs out, and the new executor waits until then (up to about 2 minutes) before it may start. No approval from the current executor is needed.',
  'dual.confirm.transfer.confirm': 'Transfer control',
  'dual.confirm.release.title': 'Force release control?',
  'dual.confirm.release.consequence':
    'The current executor loses control immediately and stops gameplay at its next check. Nobody drives until someone takes control.',
  'dual.confirm.release.confirm': 'Force release',
  'dual.confirm.revoke.title': 'Remove this member?',
  'dual.confirm.revoke.body':
    '{{member}} loses access to this shared account on every device. If they are driving, they stop.',
  'dual.confirm.revoke.confirm': 'Remove member',
  'dual.confirm.leave.title': 'Leave shared account?',
  'dual.confirm.leave.current': 'Shared account: {{workspace}}',
  'dual.confirm.leave.body':
    'You will lose access to: shared settings, this Workspace, executor authority. If you are currently executing, TALOVEN will stop first.',
  'dual.confirm.leave.noPrevious': 'After that, this installation is no longer connected to a shared account.',
  'dual.confirm.leave.confirm': 'Leave shared account',
  'dual.confirm.disable.title': 'Disable shared access?',
  'dual.confirm.disable.body':
    'This will: remove access for all DUAL members, stop any DUAL executor, return this Workspace to OWNER-only control.',
  'dual.confirm.disable.switchesOff':
    'It also switches off every module on this device, Attack Detection and AutoDodge among them. Switch on again what you need.',
  'dual.confirm.disable.keeps': 'Shared Workspace settings and your account data will remain.',
  'dual.confirm.disable.confirm': 'Disable shared access',
  'web.confirm.disable.title': 'Turn off web sign-in?',
  'web.confirm.disable.body':
    'The web username and password stop working, and every signed-in browser is signed out at once. You can set a new password later.',
  'web.confirm.disable.confirm': 'Turn off web sign-in',
  'web.confirm.viewOff.title': 'Turn off view from the web?',
  'web.confirm.viewOff.body':
    'Every browser is signed out now ({{active}} signed in, {{pending}} waiting for approval). Turning view back on signs none of them in again.',
  'web.confirm.viewOff.confirm': 'Turn off and sign out',
  'web.confirm.signOutAll.title': 'Sign out of all browsers?',
  'web.confirm.signOutAll.body':
    'Every signed-in browser and every sign-in waiting for approval ends now. A browser then needs the password and a new approval on this desktop.',
  'web.confirm.signOutAll.confirm': 'Sign out of all browsers',
  'web.confirm.totpOff.title': 'Turn off two-step verification?',
  'web.confirm.totpOff.body':
    'The web then asks only for the password and the approval of a new browser on this desktop. Your recovery codes stop working.',
  'web.confirm.totpOff.confirm': 'Turn off',
  'web.confirm.recoveryCodes.title': 'Make new recovery codes?',
  'web.confirm.recoveryCodes.body':
    'Every earlier recovery code stops working at once. The 10 new codes are shown only once.',
  'web.confirm.recoveryCodes.confirm': 'Make new codes',
  'web.confirm.memberTotp.title': "Reset the member's two-step verification?",
  'web.confirm.memberTotp.body':
    "Until the member sets it up again, the web asks the member only for the password and the approval on the member's own desktop. Browsers that are signed in stay signed in: sign out the member's browsers for that.",
  'web.confirm.memberTotp.confirm': 'Reset 2FA',
  'web.review.title': 'A browser asks to sign in to TALOVEN',
  'web.review.browser': 'Browser: {{browser}}',
  'web.review.requested': 'Requested at {{time}}',
  'web.review.expires': 'The request expires in about {{minutes}} min (at {{time}}).',
  'web.review.warning':
    'Approve only if you are signing in yourself right now. If you do not recognise this request, deny it.',
  'web.review.later': 'Decide later',
  'web.review.deny': 'Deny',
  'web.review.approve': 'Approve',
  'web.review.undecided': 'The sign-in could not be decided',
  'web.review.ok': 'OK',
  'window.closing.title': 'Close the window and stop the bot?',
  'window.closing.body':
    "The bot plays only while this window is open. Without it nobody farms, builds or gets troops out of an attack's way.",
  'window.closing.stay': 'Keep playing',
  'window.closing.confirm': 'Stop and close',
};
