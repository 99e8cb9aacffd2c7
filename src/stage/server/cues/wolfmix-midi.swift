// Czyta wiersze „nuta kanał siła” i podaje je konsoli. Buduje go i uruchamia wolfmix-midi.ts.
import CoreMIDI
import Foundation

func complain(_ text: String) {
  fputs("wolfmix-midi: \(text)\n", stderr)
}

// Szukamy przy każdej nucie, bo konsolę podłącza się też w trakcie imprezy.
func findConsole() -> MIDIEndpointRef? {
  for index in 0..<MIDIGetNumberOfDestinations() {
    let destination = MIDIGetDestination(index)
    var property: Unmanaged<CFString>?
    MIDIObjectGetStringProperty(destination, kMIDIPropertyName, &property)
    guard let name = property?.takeRetainedValue() else { continue }
    if (name as String).uppercased().contains("WOLFMIX") { return destination }
  }
  return nil
}

func send(_ bytes: [UInt8], through port: MIDIPortRef) -> Bool {
  guard let console = findConsole() else { return false }
  let list = UnsafeMutablePointer<MIDIPacketList>.allocate(capacity: 1)
  defer { list.deallocate() }
  let first = MIDIPacketListInit(list)
  _ = MIDIPacketListAdd(list, MemoryLayout<MIDIPacketList>.size, first, 0, bytes.count, bytes)
  return MIDISend(port, console, list) == noErr
}

var client = MIDIClientRef()
var port = MIDIPortRef()
if MIDIClientCreate("TramvelaQuiz" as CFString, nil, nil, &client) != noErr
  || MIDIOutputPortCreate(client, "out" as CFString, &port) != noErr
{
  complain("CoreMIDI init failed")
  exit(1)
}
complain("ready")

while let line = readLine() {
  let fields: [UInt8?] = line.split(separator: " ").map { UInt8($0) } + [nil, nil, nil]
  guard let note = fields[0] else { continue }
  let channel: UInt8 = min(max(fields[1] ?? 1, 1), 16) - 1
  let velocity: UInt8 = fields[2] ?? 127
  let status: UInt8 = velocity > 0 ? 0x90 : 0x80
  // O nowo podłączonych urządzeniach system mówi przez pętlę zdarzeń.
  _ = CFRunLoopRunInMode(CFRunLoopMode.defaultMode, 0, false)
  if send([status + channel, note & 0x7F, velocity & 0x7F], through: port) {
    print(velocity > 0 ? "on \(note) vel \(velocity)" : "off \(note)")
    fflush(stdout)
  } else {
    complain("brak portu WOLFMIX")
  }
}
