/** Odpowiedź `/api/certyfikat`: czy ta instalacja ma własny urząd certyfikacji i jaki. */
export type CertificateStatus =
  | { available: false }
  | { available: true; httpsPort: number; fingerprint: string; name: string; ips: string[] };
