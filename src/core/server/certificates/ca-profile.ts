/*
 * Builds the Apple configuration profile that installs the local authority's certificate. The
 * identifiers are derived from the certificate's fingerprint, and the certificate itself is
 * embedded as base64.
 */
import { createHash } from 'node:crypto';
import type { LocalCaState } from './local-ca.ts';

const MAKER = 'Tramvela';
const MAKER_PREFIX = 'local';

/**
 * The ampersand goes first; in the other order < would end up as &amp;lt; instead of &lt;.
 */
const escapeXml = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/** Ten sam urząd daje zawsze te same identyfikatory, więc iPhone podmienia profil, a nie dokłada drugi. */
function stableUuid(label: string, fingerprint: string): string {
  // Colons and letter case are dropped, so the same fingerprint written differently gives the same
  // identifier.
  const key = fingerprint.replaceAll(':', '').toLowerCase();
  const h = createHash('sha256')
    .update(label + key)
    .digest('hex');
  // Takes the 8-4-4-4-12 shape of a UUID. The fixed 4 and a stand where the version and variant
  // belong, replacing hash digits 12 and 16.
  const parts = [
    h.slice(0, 8),
    h.slice(8, 12),
    `4${h.slice(13, 16)}`,
    `a${h.slice(17, 20)}`,
    h.slice(20, 32),
  ];
  return parts.join('-').toUpperCase();
}

/** Profil, który instaluje urząd na iPhonie albo iPadzie. */
export function mobileconfig({ caDer, caName, fingerprint }: LocalCaState): string {
  // The two labels give the authority and the profile different identifiers from one fingerprint.
  const caUuid = stableUuid('ca', fingerprint);
  const profileUuid = stableUuid('profile', fingerprint);
  // Cuts the text into lines of 64 characters, the last often shorter: 1000 bytes give 1336
  // characters, so 20 full lines and one of 56. An empty certificate gives no match, hence the
  // fallback.
  const certificate = caDer.toString('base64').match(/.{1,64}/g) ?? [];
  // The XML declaration must be the very first characters of the output, so nothing may come
  // before it, not even a line break.
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>PayloadContent</key>
  <array>
    <dict>
      <key>PayloadCertificateFileName</key>
      <string>tramvela-quiz.cer</string>
      <key>PayloadContent</key>
      <data>
${certificate.join('\n')}
      </data>
      <key>PayloadDescription</key>
      <string>Pozwala otwierać panel Tramvela Quiz w sieci lokalnej bez ostrzeżenia przeglądarki.</string>
      <key>PayloadDisplayName</key>
      <string>${escapeXml(caName)}</string>
      <key>PayloadIdentifier</key>
      <string>${MAKER_PREFIX}.tramvela.ca.${caUuid}</string>
      <key>PayloadType</key>
      <string>com.apple.security.root</string>
      <key>PayloadUUID</key>
      <string>${caUuid}</string>
      <key>PayloadVersion</key>
      <integer>1</integer>
    </dict>
  </array>
  <key>PayloadDescription</key>
  <string>Certyfikat lokalny programu Tramvela Quiz (${MAKER}).</string>
  <key>PayloadDisplayName</key>
  <string>Tramvela Quiz – panel bez ostrzeżeń</string>
  <key>PayloadIdentifier</key>
  <string>${MAKER_PREFIX}.tramvela.profile.${profileUuid}</string>
  <key>PayloadOrganization</key>
  <string>${MAKER}</string>
  <key>PayloadRemovalDisallowed</key>
  <false/>
  <key>PayloadType</key>
  <string>Configuration</string>
  <key>PayloadUUID</key>
  <string>${profileUuid}</string>
  <key>PayloadVersion</key>
  <integer>1</integer>
</dict>
</plist>
`;
}
